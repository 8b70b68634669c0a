import QtQuick
import Kolta.Ui

// The choice of the own emoji status where there is no room below what was clicked.
Sheet {
    id: sheet

    objectName: "emojiStatusSheet"
    padding: 8

    EmojiStatusPicker {
        width: parent.width
        height: 0.78 * sheet.height - 2 * sheet.padding - 12
        focus: true
        popup: sheet
        onChosen: sheet.close()
    }
}
