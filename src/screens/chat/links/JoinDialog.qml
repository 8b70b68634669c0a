import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks before the user joins a group that a link has led to, or asks to be let in.
Dialog {
    id: dialog

    property LinkVisits visits              // null once the chat with the link is closed
    property linkedPlace place

    objectName: "joinDialog"
    color: Theme.cardColor
    onAccepted: {
        close()
        visits?.join(place)
    }

    Row {
        width: parent.width
        spacing: 8

        Icon {
            id: lock
            anchors.verticalCenter: parent.verticalCenter
            visible: !dialog.place.isPublic
            name: "lock"
            size: 18
            color: Theme.textSecondaryColor
        }
        RichText {
            width: parent.width - (lock.visible ? 26 : 0)
            text: dialog.place.name
            color: Theme.foregroundColor
            font { pixelSize: 17; weight: 600 }
            maximumLineCount: 2
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
    }
    Label {
        objectName: "joinQuestion"
        width: parent.width
        text: dialog.place.isPublic ? Texts.joinQuestion : Texts.askToJoinQuestion
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        wrapMode: Text.Wrap
    }
    actions: [
        TextButton {
            objectName: "cancelButton"
            text: Texts.leaveAsItIs
            textColor: Theme.textSecondaryColor
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "confirmButton"
            text: dialog.place.isPublic ? Texts.join : Texts.sendJoinRequest
            textColor: Theme.accentTextColor
            font.weight: 600
            onClicked: dialog.accepted()
        }
    ]
}
