import QtQuick
import Kolta.Ui
import Kolta.Screens

// Stickers to send, and what makes a text more lively.
StickerPanel {
    required property Composer composer
    required property Chooser chooser

    function writeOn() {
        if (!activeFocus)                   // the pointer has chosen what was put into the text
            composer.focusWanted()
    }

    focus: true
    onStickerChosen: sticker => {
        composer.sendSticker(sticker)
        chooser.close()
    }
    onEmojiChosen: emoji => {
        composer.insertionWanted(emoji)
        writeOn()
    }
    onCustomEmojiChosen: emoji => {
        composer.insertCustomEmoji(emoji)
        writeOn()
    }
    onEffectChosen: effect => composer.sendWithEffect(effect)
}
