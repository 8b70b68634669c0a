import QtQuick
import Kolta.Ui

// Plays and pauses a sound.
Pressable {
    id: button

    property bool isPlaying: false
    property bool isLoading: false
    property alias iconSize: sign.size
    property color color: Theme.soundButtonColor
    property color signColor: Theme.soundSignColor

    width: 36
    height: 36
    radius: width / 2
    pressMeaning: isPlaying || isLoading
    Accessible.role: Accessible.Button
    Accessible.name: Texts.playSound

    Rectangle {
        anchors.fill: parent
        z: -1
        radius: width / 2
        color: button.color
    }
    Icon {
        id: sign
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
