import QtQuick
import Kolta.Ui
import Kolta.Screens

// What is shown of a sticker that was pressed.
PopupLoader {
    id: popup

    required property StickerCommands stickers
    property stickerPackCard pack

    sourceComponent: StickerPackDialog {
        pack: popup.pack
        onInstallChosen: popup.stickers.install(popup.pack)
    }

    Connections {
        target: popup.stickers
        function onPackWanted(pack) {
            popup.pack = pack
            popup.open()
        }
    }
}
