import QtQuick
import Kolta.Ui
import Kolta.Screens

// All ordinary emoji, for the text that is being written.
EmojiPicker {
    required property Composer composer

    focus: true
    columns: 8
    color: "transparent"
    onPicked: emoji => composer.emojiPicked(emoji)
    onErasureWanted: composer.erasureWanted()
}
