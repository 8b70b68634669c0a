import QtQuick
import Kolta.Ui
import Kolta.Screens

// Emoji to put on the photo, as the font draws them there.
EmojiPicker {
    width: Math.min(parent.width, 560)
    isByFont: true
    isSearchFirst: true
    hasRecent: true
    emojiSize: 32
    color: EditorTheme.background
    iconColor: Qt.alpha(EditorTheme.content, 0.6)
    chosenIconColor: EditorTheme.primary
    indicatorColor: EditorTheme.primary
    textColor: EditorTheme.content
    fieldColor: Qt.alpha(EditorTheme.content, 0.08)
    cellColor: Qt.alpha(EditorTheme.content, 0.1)
    searchHint: Texts.photoEmojiSearch
    categoryNames: ({
        recent: Texts.emojiRecent, smileys: Texts.emojiSmileys, animals: Texts.emojiAnimals, foods: Texts.emojiFoods,
        activities: Texts.emojiActivities, travel: Texts.emojiTravel, objects: Texts.emojiObjects, symbols: Texts.emojiSymbols,
        flags: Texts.emojiFlags
    })
}
