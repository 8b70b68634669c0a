import QtQuick
import Kolta.Ui

// Plays and pauses a sound.
Pressable {
    id: button

    property bool isPlaying: false
    property bool isLoading: false
    property color color: Theme.dark ? "white" : "#3a3a3c"
    readonly property color signColor: Theme.dark ? "#252528" : "white"

    width: 36
    height: 36
    radius: width / 2
    Accessible.role: Accessible.Button
    Accessible.name: Texts.playSound

    Rectangle {
        anchors.fill: parent
        z: -1
        radius: width / 2
        color: button.color
    }
    Icon {
        anchors.centerIn: parent
        visible: !button.isLoading
        name: button.isPlaying ? "pause" : "play_arrow"
        size: 20
        color: button.signColor
    }
    Loader {
        anchors.centerIn: parent
        active: button.isLoading
        sourceComponent: HoneycombLoader {
            size: 24
            strokeWidth: 2
            colors: [button.signColor, button.signColor]
        }
    }
}
