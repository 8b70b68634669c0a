import QtQuick

// Keeps the pointer from what lies below it.
MouseArea {
    hoverEnabled: true
    acceptedButtons: Qt.AllButtons
    onWheel: wheel => wheel.accepted = true

    HoverHandler { cursorShape: Qt.ArrowCursor }        // else it would be that of what lies below
}
