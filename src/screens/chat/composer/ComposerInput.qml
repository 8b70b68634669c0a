import QtQuick
import Kolta.Ui
import Kolta.Screens

// The composer's lines of text. The height follows them up to a quarter of the window; then they scroll.
Item {
    id: input

    required property Composer composer
    property alias suffix: suffixRow.data           // buttons after the text
    property real textScale: 1
    readonly property real wanted: Math.max(46, Math.min(edit.implicitHeight + 22, Window.height / 4))
    property real shown: 46

    // A sent message leaves the text empty; the box shrinks once the message has its place in the list.
    function follow() {
        if (!composer.isHeld && Math.abs(wanted - shown) >= 0.5)
            shown = wanted
    }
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
        function onFocusWanted() { edit.forceActiveFocus() }
        function onInsertionWanted(text) { edit.emojis.insert(text) }
        function onTextChanged() { edit.emojis.text = input.composer.text }
    }
    Flickable {
        id: view
        anchors { left: parent.left; leftMargin: 16; right: suffixRow.left; rightMargin: 16; top: parent.top; bottom: parent.bottom }
        topMargin: 13
        bottomMargin: 9
        contentHeight: edit.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight + topMargin + bottomMargin > input.wanted

        EmojiTextEdit {
            id: edit
            objectName: "composerInput"
            width: view.width
            hint: Texts.composerHint
            font.pixelSize: Math.round(16 * input.textScale)
            emojis.known: input.composer.knownEmoji
            emojis.onTextChanged: input.composer.text = emojis.text
            Keys.onReturnPressed: event => input.send(event)
            Keys.onEnterPressed: event => input.send(event)
            Keys.onPressed: event => {
                if (event.key !== Qt.Key_V || !(event.modifiers & Qt.MetaModifier))
                    return
                event.accepted = true
                if (!event.isAutoRepeat)
                    emojis.paste()
            }
            onCursorRectangleChanged: {
                const below = cursorRectangle.y + cursorRectangle.height + view.bottomMargin - view.height
                view.contentY = Math.max(below, Math.min(view.contentY, cursorRectangle.y - view.topMargin))
            }
        }
        ScrollBar {
            target: view
            anchors { topMargin: 10; bottomMargin: 10 }         // clear of the box's border
        }
    }
    Row {
        id: suffixRow
        anchors { right: parent.right; rightMargin: width > 0 ? 12 : 0; bottom: parent.bottom; bottomMargin: 2 }
        spacing: 8
    }
}
