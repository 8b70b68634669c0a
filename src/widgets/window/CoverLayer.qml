import QtQuick
import Kolta.Ui

// What hides the whole window, such as the lock: while it is there nothing below can be seen, pressed or typed into.
FocusScope {
    id: cover

    property alias source: loader.source
    readonly property bool isUp: source.toString() !== ""

    visible: isUp
    onIsUpChanged: KeyboardFocus.cover = isUp ? cover : null

    MouseArea {
        anchors.fill: parent
        hoverEnabled: true
        acceptedButtons: Qt.AllButtons
        onWheel: wheel => wheel.accepted = true
    }
    Loader {
        id: loader
        anchors.fill: parent
        focus: true
    }
}
