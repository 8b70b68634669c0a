import QtQuick
import Kolta.Ui

// Lines of input whose emoji are pictures. What it holds is emojis.text, never the TextEdit's own text.
TextEdit {
    id: edit

    property alias emojis: emojis
    property alias hint: hint.text
    property alias hintColor: hint.color
    property bool pastesElsewhere: false    // pasteWanted is answered by what takes more than text
    signal pasteWanted(bool isFromMenu)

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
        const edits = [[StandardKey.Copy, emojis.copy], [StandardKey.Cut, emojis.cut],
                       [StandardKey.Paste, () => pastesElsewhere ? event.isAutoRepeat || pasteWanted(false) : emojis.paste()],
                       [StandardKey.Undo, emojis.undo], [StandardKey.Redo, emojis.redo]]
        const wanted = edits.find(([key]) => event.matches(key))
        if (wanted) {
            event.accepted = true
            if (!readOnly || wanted === edits[0])           // copying changes nothing
                wanted[1]()
        }
    }

    InputEmoji {
        id: emojis
        anchors { fill: parent; leftMargin: edit.leftPadding; topMargin: edit.topPadding }
    }
    Label {
        id: hint
        x: edit.leftPadding + 3             // beside the text cursor
        y: edit.topPadding
        width: parent.width - x - edit.rightPadding
        visible: edit.length === 0 && edit.preeditText === ""
        color: Theme.textSecondaryColor
        font: edit.font
        horizontalAlignment: edit.horizontalAlignment
    }
    EditMenuArea {
        anchors.fill: parent
        target: edit
        editor: emojis
        canPaste: () => edit.pastesElsewhere || edit.canPaste
        paste: () => edit.pastesElsewhere ? edit.pasteWanted(true) : emojis.paste()
    }
}
