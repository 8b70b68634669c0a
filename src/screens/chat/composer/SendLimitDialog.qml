import QtQuick
import Kolta.Ui

// Why nothing can be sent right now.
Dialog {
    id: dialog

    maximumWidth: 280
    padding: 28
    radius: 24
    dimColor: Qt.alpha("black", 0.54)
    onAccepted: close()

    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 56
        height: 56
        radius: 28
        color: Qt.alpha(Theme.warningColor, 0.12)
        Icon {
            anchors.centerIn: parent
            name: "timer"
            size: 28
            color: Theme.warningColor
        }
    }
    Column {
        width: parent.width
        spacing: 8
        topPadding: 4
        Label {
            width: parent.width
            text: Texts.sendingTooFast
            font { pixelSize: 17; weight: 600 }
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
        Label {
            width: parent.width
            text: Texts.sendingTooFastHint
            color: Theme.textSecondaryColor
            font.pixelSize: 13
            lineHeight: 1.4
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
    }
    Item {
        width: parent.width
        height: button.height + 8
        Button {
            id: button
            objectName: "gotItButton"
            anchors.bottom: parent.bottom
            width: parent.width
            text: Texts.gotIt
            font.pixelSize: 15
            onClicked: dialog.close()
        }
    }
}
