import QtQuick
import Kolta.Ui
import Kolta.Screens

// The text of an answer to a story. It grows to four lines, or as many as it has room for; then it scrolls.
Rectangle {
    id: field

    required property StoryReply reply
    required property real room
    required property Item screen
    readonly property int lineHeight: Math.ceil(metrics.lineSpacing)
    readonly property int mostLines: Math.min(4, Math.floor((room - 26) / lineHeight))
    readonly property bool isEntered: edit.focus        // also while another window, or the text's own menu, has the keys

    function enter() { edit.forceActiveFocus() }
    function send(event) {
        event.accepted = !(event.modifiers & Qt.ShiftModifier) && edit.preeditText === ""
        if (event.accepted && !event.isAutoRepeat)
            reply.send()
    }

    height: Math.max(46, Math.min(edit.implicitHeight, mostLines * lineHeight) + 26)
    radius: 23
    color: Qt.alpha(Theme.unloadedPictureColor, 0.85)
    border { width: 1; color: Qt.alpha("white", isEntered ? 0.4 : 0.16) }
    onIsEnteredChanged: reply.noteFocus(isEntered)

    FontMetrics {
        id: metrics
        font: edit.font
    }
    Connections {
        target: field.reply
        function onTextChanged() {
            if (edit.emojis.text === field.reply.text)
                return
            edit.emojis.text = field.reply.text
            edit.cursorPosition = edit.length
        }
    }
    PointerShield {
        anchors.fill: parent
        onPressed: field.enter()
    }
    Flickable {
        id: view

        function showCursor() {
            const cursor = edit.cursorRectangle
            contentY = Math.max(0, cursor.y + cursor.height - height, Math.min(contentY, cursor.y, contentHeight - height))
        }

        anchors { left: parent.left; right: toggle.left; top: parent.top; bottom: parent.bottom; topMargin: 13; bottomMargin: 13 }
        contentHeight: edit.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height
        onHeightChanged: showCursor()

        EmojiTextEdit {
            id: edit
            objectName: "storyReplyInput"
            width: view.width
            height: Math.max(implicitHeight, view.height)
            leftPadding: 16
            readOnly: field.reply.isSending
            color: "white"
            selectedTextColor: "white"
            hint: Texts.storyReplyHint
            hintColor: Qt.alpha("white", 0.6)
            emojis.known: field.reply.knownEmoji
            emojis.onTextChanged: field.reply.text = emojis.text
            Keys.onReturnPressed: event => field.send(event)
            Keys.onEnterPressed: event => field.send(event)
            onCursorRectangleChanged: view.showCursor()
            onActiveFocusChanged: if (!activeFocus && field.screen.activeFocus) focus = false       // left for something else there
            TextWheel {
                view: view
                lineHeight: edit.cursorRectangle.height
            }
        }
    }
    IconButton {
        id: toggle

        readonly property bool hasPanel: field.reply.mode === StoryReply.Panel

        objectName: "storyReplyPanelButton"
        anchors { right: parent.right; bottom: parent.bottom; margins: 3 }
        isOnDark: true
        icon: hasPanel ? "keyboard" : "grid_view"
        iconSize: 22
        color: Qt.alpha("white", 0.8)
        label: hasPanel ? Texts.storyReplyKeyboard : Texts.stickerPanel
        onClicked: field.reply.togglePanel()
    }
}
