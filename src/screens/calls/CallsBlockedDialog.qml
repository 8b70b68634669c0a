import QtQuick
import Kolta.Ui

// Tells a caller that the other side takes no calls.
Dialog {
    id: dialog

    objectName: "callsBlockedDialog"
    radius: 20
    maximumWidth: 320
    onAccepted: close()

    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 72
        height: 72
        radius: 36
        color: Qt.alpha(Theme.dangerColor, 0.15)

        Icon {
            anchors.centerIn: parent
            name: "phone_disabled"
            size: 36
            color: Theme.dangerColor
        }
    }
    Label {
        width: parent.width
        topPadding: 4
        bottomPadding: 8
        text: Texts.contactNotAcceptingCalls
        font { pixelSize: 16; weight: 600 }
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    Button {
        objectName: "confirmButton"
        width: parent.width
        text: Texts.ok
        onClicked: dialog.close()
    }
}
