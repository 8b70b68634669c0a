import QtQuick
import Kolta.Ui

// Lines to read, each in the middle, with emoji as pictures.
EmojiTextEdit {
    id: lines

    property string shownText

    enabled: false
    readOnly: true
    horizontalAlignment: TextEdit.AlignHCenter
    emojis.text: lines.shownText
    Accessible.role: Accessible.StaticText
    Accessible.name: lines.shownText
}
