import QtQuick
import Kolta.Ui
import Kolta.Screens

// A text that nobody sees, for what is typed too early. Being one, it serves input methods, too.
TextEdit {
    id: field

    property Item before                    // had the keyboard

    z: -1
    width: 1
    opacity: 0
    activeFocusOnPress: false
    Accessible.ignored: true

    Connections {
        target: EarlyWords
        function onBegun() {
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
            if (!field.activeFocus && KeyboardFocus.focusBelow !== field)
                return                      // somebody has moved it on
            if (field.before)
                field.before.forceActiveFocus()
            else
                field.parent.takeKeyboard()
        }
    }
}
