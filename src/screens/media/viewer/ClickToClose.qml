import QtQuick
import Kolta.Ui

// A click beside the controls closes a viewer, but not the second half of the double click that has opened it.
ClickHandler {
    id: handler

    property bool isMeant: false
    property Timer opening: Timer {
        interval: Qt.styleHints.mouseDoubleClickInterval
        running: true
    }
    signal closed()

    onPressedChanged: if (pressed) isMeant = !opening.running
    onTapped: if (isMeant) closed()
}
