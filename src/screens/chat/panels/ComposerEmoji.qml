import QtQuick
import Kolta.Ui
import Kolta.Screens

// All ordinary emoji, for the text that is being written.
EmojiPicker {
    required property Composer composer

    focus: true
    columns: 8
    color: "transparent"
    onPicked: emoji => {
        composer.emojiPicked(emoji)
        if (!activeFocus)                   // the pointer has picked it: the user writes on
            composer.focusWanted()
    }
    onErasureWanted: composer.erasureWanted()
}
