import QtQuick
import Kolta.Ui
import Kolta.Screens

// The lines of a caption. It grows with them up to four; then they scroll. Enter sends, with Shift it breaks the line.
FocusScope {
    id: input

    required property SendPreview preview
    property real horizontalPadding: 14
    property real verticalPadding: 12
    readonly property real lineHeight: edit.cursorRectangle.height

    function send(event) {
        event.accepted = !(event.modifiers & Qt.ShiftModifier) && edit.preeditText === ""
        if (event.accepted && !event.isAutoRepeat)
            preview.send()
    }

    implicitHeight: Math.min(edit.implicitHeight, 4 * lineHeight + 2 * verticalPadding)

    Flickable {
        id: view
        anchors.fill: parent
        contentHeight: edit.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: edit.implicitHeight > height

        EmojiTextEdit {
            id: edit
            objectName: "captionInput"
            width: view.width
            height: Math.max(implicitHeight, view.height)
            focus: true
            leftPadding: input.horizontalPadding
            rightPadding: input.horizontalPadding
            topPadding: input.verticalPadding
            bottomPadding: input.verticalPadding
            hint: Texts.addCaption
            inputMethodHints: Qt.ImhMultiLine
            emojis.known: input.preview.knownEmoji
            emojis.text: input.preview.caption
            emojis.onTextChanged: input.preview.caption = emojis.text
            Keys.onReturnPressed: event => input.send(event)
            Keys.onEnterPressed: event => input.send(event)
            onCursorRectangleChanged: {
                const below = cursorRectangle.y + cursorRectangle.height + bottomPadding - view.height
                view.contentY = Math.max(0, below, Math.min(view.contentY, cursorRectangle.y - topPadding))
            }
            TextWheel {
                view: view
                lineHeight: input.lineHeight
            }
        }
        ScrollBar {
            target: view
            anchors { topMargin: 8; bottomMargin: 8; rightMargin: 2 }
        }
    }
}
