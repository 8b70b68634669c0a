import QtQuick
import Kolta.Ui
import Kolta.Screens

// The composer's lines of text. The height follows them up to a quarter of the window; then they scroll.
Item {
    id: input

    required property Composer composer
    required property Pasting pasting
    property alias suffix: suffixRow.data           // buttons after the text
    property real textScale: 1
    readonly property real wanted: Math.max(46, Math.min(edit.implicitHeight + 1, Window.height / 4))
    property real shown: 46

    // A sent message leaves the text empty; the box shrinks once the message has its place in the list.
    function follow() {
        if (!composer.isHeld && Math.abs(wanted - shown) >= 0.5)
            shown = wanted
    }
    function enter() { edit.forceActiveFocus() }
    function leave() { edit.focus = false }
    function send(event) {
        event.accepted = ChatSettingsProvider.sendOnEnter && !(event.modifiers & Qt.ShiftModifier) && edit.preeditText === ""
        if (event.accepted && !event.isAutoRepeat)
            composer.send()
    }

    implicitHeight: shown
    onWantedChanged: follow()
    Component.onCompleted: {
        edit.emojis.text = composer.text
        shown = wanted
        growth.enabled = true
    }
    Behavior on shown {
        id: growth
        enabled: false
        NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint }
    }
    Connections {
        target: input.composer
        function onHeldChanged() { input.follow() }
        function onFocusWanted() { input.enter() }
        function onInsertionWanted(text) { edit.emojis.insert(text) }
        function onEmojiPicked(emoji) { edit.emojis.insertAtCaret(emoji) }
        function onErasureWanted() { edit.emojis.eraseAtCaret() }
        function onTextChanged() { edit.emojis.text = input.composer.text }
    }
    Connections {
        target: input.pasting
        function onPlainTextWanted() { edit.emojis.paste() }
    }
    Flickable {
        id: view
        anchors { left: parent.left; right: suffixRow.left; top: parent.top; topMargin: 1; bottom: parent.bottom }      // below the box's edge
        contentHeight: edit.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: edit.implicitHeight + 1 > input.wanted

        EmojiTextEdit {
            id: edit
            objectName: "composerInput"
            width: view.width
            height: Math.max(implicitHeight, view.height)       // all of the box is the text's
            leftPadding: 16
            rightPadding: 16
            topPadding: 12
            bottomPadding: 9
            hint: Texts.composerHint
            font.pixelSize: Math.round(16 * input.textScale)
            emojis.known: input.composer.knownEmoji
            emojis.onTextChanged: input.composer.text = emojis.text
            Keys.onEscapePressed: event => {
                event.accepted = input.composer.banner.isShown
                if (event.accepted)
                    input.composer.closeBanner()
            }
            Keys.onReturnPressed: event => input.send(event)
            Keys.onEnterPressed: event => input.send(event)
            pastesElsewhere: true
            onPasteWanted: isFromMenu => isFromMenu ? input.pasting.handleMobilePaste() : input.pasting.handleClipboardPaste()
            Keys.onPressed: event => {
                if (event.key !== Qt.Key_V || !(event.modifiers & Qt.MetaModifier))
                    return
                event.accepted = true
                if (!event.isAutoRepeat)
                    pasteWanted(false)
            }
            onCursorRectangleChanged: {
                const below = cursorRectangle.y + cursorRectangle.height + bottomPadding - view.height
                view.contentY = Math.max(0, below, Math.min(view.contentY, cursorRectangle.y - topPadding))
            }
            TextWheel {
                view: view
                lineHeight: edit.cursorRectangle.height
            }
        }
        ScrollBar {
            target: view
            anchors { topMargin: 12; bottomMargin: 12; rightMargin: 4 }
        }
    }
    Rectangle {                             // lines that have passed end softly below what is answered
        anchors { left: view.left; right: view.right; leftMargin: 16; rightMargin: 16; top: view.top }
        height: 16
        visible: view.contentY > 0
        gradient: Gradient {
            GradientStop { position: 0.5; color: Theme.cardColor }
            GradientStop { position: 1; color: Qt.alpha(Theme.cardColor, 0) }
        }
    }
    Row {
        id: suffixRow
        anchors { right: parent.right; rightMargin: width > 0 ? 8 : 0; bottom: parent.bottom; bottomMargin: 7 }
    }
}
