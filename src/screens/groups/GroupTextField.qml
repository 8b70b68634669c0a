import QtQuick
import Kolta.Ui

// Centred input over a thin line, for a group's name and description.
FocusScope {
    id: field

    property alias input: edit
    property alias hint: edit.hint
    property alias font: edit.font
    property alias color: edit.color
    property int maximumLines: 1
    property real sideRoom: 0               // for a button at its end; as much at the other, so that the middle stays
    readonly property bool isOneLine: maximumLines === 1
    readonly property string text: edit.emojis.text
    signal accepted()                       // Enter, in one line

    function setText(text) {
        edit.emojis.text = text
        edit.cursorPosition = edit.length
    }
    function enter(event) {
        event.accepted = isOneLine && edit.preeditText === ""
        if (event.accepted && !event.isAutoRepeat)
            accepted()
    }
    function joinLines() {
        if (text.includes("\n"))
            setText(text.replace(/\n+/g, " "))
    }

    implicitHeight: view.height + 9
    onTextChanged: if (isOneLine) Qt.callLater(joinLines)       // that were pasted

    Flickable {
        id: view
        x: field.sideRoom
        y: 4
        width: field.width - 2 * field.sideRoom
        height: Math.ceil(edit.implicitHeight * Math.min(1, field.maximumLines / edit.lineCount))
        contentWidth: edit.width
        contentHeight: edit.height
        interactive: false
        clip: true

        EmojiTextEdit {
            id: edit
            width: field.isOneLine ? Math.max(view.width, Math.ceil(implicitWidth) + 4) : view.width
            focus: true
            wrapMode: field.isOneLine ? TextEdit.NoWrap : TextEdit.Wrap
            horizontalAlignment: TextEdit.AlignHCenter
            Keys.onReturnPressed: event => field.enter(event)
            Keys.onEnterPressed: event => field.enter(event)
            onCursorRectangleChanged: Qt.callLater(showCaret)

            function showCaret() {
                const caret = cursorRectangle
                const within = (wanted, most) => Math.max(0, Math.min(wanted, most))
                view.contentX = within(Math.max(caret.right + 2 - view.width, Math.min(view.contentX, caret.left)), width - view.width)
                view.contentY = within(Math.max(caret.bottom - view.height, Math.min(view.contentY, caret.top)), height - view.height)
            }
        }
    }
    Rectangle {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: 1
        color: edit.activeFocus ? Theme.textSecondaryColor : Theme.dividerColor
    }
}
