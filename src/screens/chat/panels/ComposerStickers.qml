import QtQuick
import Kolta.Ui
import Kolta.Screens

// Stickers to send, and what makes a text more lively.
StickerPanel {
    required property Composer composer
    required property Chooser chooser

    focus: true
    onStickerChosen: sticker => {
        composer.sendSticker(sticker)
        chooser.close()
    }
    onEmojiChosen: emoji => composer.insertionWanted(emoji)
    onCustomEmojiChosen: emoji => composer.insertCustomEmoji(emoji)
    onEffectChosen: effect => composer.sendWithEffect(effect)
}
