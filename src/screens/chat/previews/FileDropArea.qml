import QtQuick
import Kolta.Ui
import Kolta.Screens

// Takes files that are dropped on an open chat, and invites to drop them.
DropArea {
    id: area

    required property FileDrop drop

    keys: ["text/uri-list"]
    onEntered: drag => {
        if (area.drop.enter(drag.urls))
            drag.accept(Qt.CopyAction)      // the files stay where they are
        else
            drag.accepted = false
    }
    onPositionChanged: drag => drag.accept(Qt.CopyAction)       // the last answer before the drop counts
    onDropped: drop => {
        drop.accept(Qt.CopyAction)
        area.drop.drop(drop.urls)
    }

    Loader {
        anchors.fill: parent
        active: area.containsDrag
        sourceComponent: Rectangle {
            objectName: "dropHint"
            color: Qt.alpha(Theme.primaryColor, 0.08)

            RoundedBox {
                anchors.centerIn: parent
                width: invitation.width + 64
                height: invitation.height + 48
                radius: 20
                color: Qt.alpha(Theme.surfaceColor, 0.95)
                borderColor: Theme.primaryColor
                borderWidth: 2

                Column {
                    id: invitation
                    anchors.centerIn: parent
                    spacing: 12
                    Icon {
                        anchors.horizontalCenter: parent.horizontalCenter
                        name: "file_download"
                        size: 48
                        color: Theme.textSecondaryColor
                    }
                    Label {
                        text: Texts.dropFilesHere
                        font { pixelSize: 16; weight: 600 }
                    }
                }
            }
        }
    }
    Loader {
        anchors.centerIn: parent
        active: area.drop.isPreparing
        sourceComponent: RoundedBox {
            width: 88
            height: 88
            radius: 20
            color: Qt.alpha(Theme.surfaceColor, 0.95)
            opacity: 0
            SequentialAnimation on opacity {        // most pictures are ready before it can be seen
                PauseAnimation { duration: Motion.ms(300) }
                NumberAnimation { to: 1; duration: Motion.ms(150) }
            }

            HoneycombLoader {
                anchors.centerIn: parent
                size: 40
            }
        }
    }
}
