import QtQuick
import Kolta.Ui
import Kolta.Screens

// People and channels in a dialog, section by section.
ListView {
    id: view

    property bool canOpenChannels: true
    property real lineIndent: 68
    signal written(var userId)
    signal personOpened(var userId)
    signal channelOpened(var channelId)
    signal toggled(var channelId)

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    delegate: Loader {
        required property int index
        required property foundRow record

        width: view.width
        onActiveFocusChanged: if (activeFocus) view.positionViewAtIndex(index, ListView.Contain)
        sourceComponent: [header, null, person, channel][record.kind]

        Divider {
            x: view.lineIndent
            width: parent.width - x - 14
            visible: record.isFollowing
        }
    }
    Component {
        id: header
        Item {
            height: 32
            Icon {
                x: 18
                anchors.verticalCenter: title.verticalCenter
                name: ["", "", "person", "public", "campaign"][record.subject]
                size: 16
                color: Theme.textSecondaryColor
            }
            Label {
                id: title
                x: 42
                anchors { bottom: parent.bottom; bottomMargin: 5 }
                text: record.title
                color: Theme.textSecondaryColor
                font { pixelSize: 13; weight: 600 }
            }
        }
    }
    Component {
        id: person
        FoundPerson {
            objectName: "person" + record.subject
            found: record
            avatarSize: 40
            zidSize: 13
            onClicked: view.written(record.subject)
            trailing: [
                IconButton {
                    objectName: "about" + record.subject
                    width: 36
                    height: 36
                    icon: "info_outline"
                    iconSize: 20
                    label: Texts.aboutFoundPerson
                    color: Theme.textSecondaryColor
                    onClicked: view.personOpened(record.subject)
                },
                IconButton {
                    objectName: "writeTo" + record.subject
                    width: 36
                    height: 36
                    icon: "chat_bubble_outline"
                    iconSize: 20
                    label: Texts.writeToPerson
                    color: Theme.accentColor
                    onClicked: view.written(record.subject)
                }
            ]
        }
    }
    Component {
        id: channel
        FoundChannel {
            objectName: "channel_row_" + record.subject
            found: record
            avatarSize: 40
            buttonSize: view.canOpenChannels ? 32 : 36
            hasVeil: view.canOpenChannels
            cursorShape: Qt.ArrowCursor
            onClicked: if (view.canOpenChannels) view.channelOpened(record.subject)
            onToggled: view.toggled(record.subject)
        }
    }
    ScrollBar { target: view }
}
