import QtQuick
import Kolta.Ui

// Asks before something is done. `accepted` means yes.
Dialog {
    id: dialog

    property string message
    property string confirmText: Texts.ok
    property string cancelText: Texts.cancel
    property bool isDanger: false

    onAccepted: close()

    RichText {
        width: parent.width
        visible: text !== ""
        text: dialog.message
        color: Theme.textSecondaryColor
        font.pixelSize: 15
        lineHeight: 1.45
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
    actions: [
        TextButton {
            objectName: "cancelButton"
            text: dialog.cancelText
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "confirmButton"
            text: dialog.confirmText
            color: dialog.isDanger ? Theme.dangerColor : Theme.accentColor
            textColor: dialog.isDanger ? "white" : Theme.onAccentColor
            onClicked: dialog.accepted()
        }
    ]
}
