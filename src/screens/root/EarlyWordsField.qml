import QtQuick
import Kolta.Ui
import Kolta.Screens

// A text that nobody sees, for what is typed too early. Being one, it serves input methods, too.
TextEdit {
    id: field

    property Item before                    // had the keyboard
    property bool isAwaited: false

    // To what had it; when the window was in the background, to what lies in front.
    function handOn() {
        if (isAwaited)
            return
        const next = before && before.visible && before.enabled ? before : KeyboardFocus.dialog
        before = null
        if (next)
            next.forceActiveFocus()
        else
            parent.takeKeyboard()
    }

    z: -1
    width: 1
    opacity: 0
    activeFocusOnPress: false
    Accessible.ignored: true
    onActiveFocusChanged: if (activeFocus && !isAwaited) Qt.callLater(handOn)       // a menu from meanwhile gives it back

    Connections {
        target: EarlyWords
        function onBegun() {
            field.isAwaited = true
            field.text = EarlyWords.text
            field.cursorPosition = field.length
            field.before = KeyboardFocus.cover !== null ? KeyboardFocus.focusBelow : field.Window.activeFocusItem
            field.forceActiveFocus()
        }
        function onEnding() {
            if (field.activeFocus)
                Qt.inputMethod.commit()
            EarlyWords.text = field.text
            field.clear()
            field.isAwaited = false
            if (field.focus || KeyboardFocus.focusBelow === field)      // else somebody has moved it on
                field.handOn()
        }
    }
}
