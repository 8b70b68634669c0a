import QtQuick
import Kolta.Ui

// The text cursor: steady while it moves, blinking when it rests.
Rectangle {
    id: caret

    required property Item target
    property bool isLit: true

    objectName: "caret"
    width: 2
    radius: 1
    color: Theme.accentColor
    visible: target.cursorVisible && isLit

    Timer {
        id: blink
        interval: 530
        repeat: true
        running: caret.target.cursorVisible
        onTriggered: caret.isLit = !caret.isLit
    }
    Connections {
        target: caret.target
        function onCursorPositionChanged() {
            caret.isLit = true
            if (blink.running)
                blink.restart()
        }
        function onCursorVisibleChanged() { caret.isLit = true }
    }
}
