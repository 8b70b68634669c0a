import QtQuick
import Kolta.Ui
import Kolta.Screens

// Offers stickers, emoji, custom emoji and effects for a text. It tells what was chosen, and leaves the rest to others.
FocusScope {
    id: panel

    property bool hasEffects: true          // for a text that is there
    property bool isCustom: false           // custom emoji are shown
    signal stickerChosen(var sticker)
    signal emojiChosen(string emoji)
    signal customEmojiChosen(var emoji)
    signal effectChosen(string effect)

    StickerChoice {
        anchors.fill: parent
        visible: !panel.isCustom
        focus: !panel.isCustom
        hasEffects: panel.hasEffects
        onStickerChosen: sticker => panel.stickerChosen(sticker)
        onEmojiChosen: emoji => panel.emojiChosen(emoji)
        onEffectChosen: effect => panel.effectChosen(effect)
    }
    Loader {
        id: custom
        anchors.fill: parent
        active: false
        visible: panel.isCustom
        focus: panel.isCustom
        sourceComponent: CustomEmojiChoice {
            focus: true
            onChosen: emoji => panel.customEmojiChosen(emoji)
        }
    }
    PanelSwitch {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 10 }
        isSecond: panel.isCustom
        onChosen: isSecond => {
            panel.isCustom = isSecond
            custom.active = custom.active || isSecond
        }
    }
}
