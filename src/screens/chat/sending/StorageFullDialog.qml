import QtQuick
import Kolta.Ui

// Why a file has not been sent.
Dialog {
    id: dialog

    required property QtObject notices

    objectName: "storageFullDialog"
    title: Texts.storageLimitExceeded
    onAccepted: close()
    onClosed: notices.closeStorageNotice()

    Label {
        width: parent.width
        text: Texts.storageLimitExceededHint
        color: Theme.textSecondaryColor
        font.pixelSize: 15
        lineHeight: 1.2
        wrapMode: Text.Wrap
    }
    actions: TextButton {
        objectName: "okButton"
        text: Texts.storageIsFullOk
        color: Theme.accentColor
        textColor: Theme.onAccentColor
        onClicked: dialog.close()
    }
}
