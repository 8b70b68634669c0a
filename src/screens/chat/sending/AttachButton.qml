import QtQuick
import Kolta.Ui
import Kolta.Screens

// Chooses files to send. Held, it offers further ways; on the keyboard these come with the arrow up or the menu key.
ComposerButton {
    id: attach

    required property FilePicking picking
    required property Pasting pasting

    objectName: "attachButton"
    icon: "attach_file"
    label: Texts.attach
    holdDelay: 400
    onTapped: picking.pickPhotoVideo(false)
    onHoldStarted: menu.open()
    Keys.onUpPressed: menu.open()
    Keys.onMenuPressed: menu.open()

    PopupLoader {
        id: menu
        sourceComponent: AttachPopup {
            button: attach
            onPasteWanted: Qt.callLater(attach.pasting.handleMobilePaste)
            onMediaWanted: Qt.callLater(attach.picking.pickPhotoVideo, true)
            onDocumentWanted: Qt.callLater(attach.picking.pickDocument)
        }
    }
    Connections {
        target: attach.picking
        function onDocumentPicked(file, size) {
            Navigator.showPopup("SendDocumentDialog", { picking: attach.picking, file: file, size: size })
        }
    }
}
