import QtQuick
import Kolta.Ui

// Lines of input whose emoji are pictures. What it holds is emojis.text, never the TextEdit's own text.
TextEdit {
    id: edit

    property alias emojis: emojis
    property alias hint: hint.text

    activeFocusOnTab: true
    color: Theme.foregroundColor
    selectionColor: Theme.selectionColor
    selectedTextColor: Theme.foregroundColor
    selectByMouse: true
    wrapMode: TextEdit.Wrap
    textFormat: TextEdit.PlainText
    font.pixelSize: 16
    cursorDelegate: Caret { target: edit }
    Accessible.role: Accessible.EditableText
    Accessible.name: hint.text
    Keys.onPressed: event => {
        const edits = [[StandardKey.Copy, emojis.copy], [StandardKey.Cut, emojis.cut], [StandardKey.Paste, emojis.paste]]
        const wanted = edits.find(([key]) => event.matches(key))
        if (wanted) {
            event.accepted = true
            wanted[1]()
        }
    }

    InputEmoji {
        id: emojis
        anchors.fill: parent
    }
    Label {
        id: hint
        x: 3                                // beside the text cursor
        width: parent.width - x
        visible: edit.length === 0 && edit.preeditText === ""
        color: Theme.textSecondaryColor
        font: edit.font
    }
    EditMenuArea {
        anchors.fill: parent
        target: edit
        editor: emojis
    }
}
