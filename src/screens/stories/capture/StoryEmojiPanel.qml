import QtQuick
import Kolta.Ui
import Kolta.Screens

// Emoji for a story's caption, dark in both themes.
PhotoEmojiPanel {
    required property InputEmoji target

    objectName: "storyEmojiPanel"
    isByFont: false
    isSearchFirst: false
    hasEraser: true
    columns: 8
    emojiSize: 28
    firstCategory: "recent"
    searchHint: Texts.emojiSearch
    onPicked: emoji => target.insertAtCaret(emoji)
    onErasureWanted: target.eraseAtCaret()
}
