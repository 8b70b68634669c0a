import QtQuick
import Kolta.Ui
import Kolta.Screens

// At the foot of the sidebar: a newer version, else a service that doesn't answer, else the state of the connection.
Item {
    id: foot

    required property Home home
    property real room: Infinity            // between the buttons beside it
    readonly property ProgramUpdate update: home.update

    implicitWidth: content.item ? content.item.implicitWidth : 0
    implicitHeight: content.item ? content.item.implicitHeight : 0

    Loader {
        id: content
        anchors.centerIn: parent
        sourceComponent: foot.update.isAvailable ? newVersion : foot.update.isServerUnavailable ? noServer : connection
    }
    Component {
        id: newVersion
        Pressable {
            objectName: "updateButton"
            implicitWidth: Math.min(words.advanceWidth + 28, foot.room)
            implicitHeight: 30
            radius: 15
            Accessible.role: Accessible.Button
            Accessible.name: Texts.updateAppBanner
            onClicked: question.open()

            RoundedBox {
                z: -1
                anchors.fill: parent
                radius: 15
                color: Theme.urgentColor
                shadowColor: Qt.alpha(Theme.urgentColor, 0.4)
                shadowOffset: 3
                shadowBlur: 12
            }
            TextMetrics {
                id: words
                font: label.font
                text: label.text
            }
            Text {                          // in a narrow sidebar two small lines
                id: label
                anchors.centerIn: parent
                width: parent.width - 16
                height: parent.height - 2
                text: Texts.updateAppBanner
                color: "white"
                font { pixelSize: 12; weight: 800; letterSpacing: 0.6 }
                fontSizeMode: Text.Fit
                minimumPixelSize: 8
                wrapMode: Text.WordWrap
                horizontalAlignment: Text.AlignHCenter
                verticalAlignment: Text.AlignVCenter
            }
        }
    }
    Component {
        id: noServer
        Text {
            objectName: "serverUnavailable"
            text: Texts.serverUnavailable
            color: Qt.alpha(Theme.dangerColor, 0.6)
            horizontalAlignment: Text.AlignHCenter
            font { pixelSize: 9; weight: 500 }
            lineHeight: 1.3
        }
    }
    Component {
        id: connection
        ConnectionStatusLabel {
            onHeld: foot.home.toggleHiddenChats()
        }
    }
    PopupLoader {
        id: question
        sourceComponent: ConfirmDialog {
            title: Texts.newVersionAvailable
            message: Texts.versionLabel.arg(foot.update.version)
            cancelText: Texts.later
            confirmText: Texts.update
            onAccepted: foot.update.start()
        }
    }
    PopupLoader {
        id: download

        readonly property bool isWanted: foot.update.isFetching

        onIsWantedChanged: {
            if (isWanted)
                open()
            else if (item)
                item.close()
        }
        sourceComponent: UpdateProgress {
            update: foot.update
        }
    }
}
