import QtQuick
import Kolta.Ui
import Kolta.Screens

// What voice messages and music have in common: a card that knows whether it is the one that plays.
ContentItem {
    id: line

    property soundFile content
    readonly property bool isHeld: AudioPlayer.attachmentId === content.id
    readonly property bool isPlaying: isHeld && AudioPlayer.isPlaying
    readonly property bool isLoading: isHeld && AudioPlayer.isLoading
    readonly property real position: isHeld ? AudioPlayer.position : 0
    readonly property real duration: isHeld ? AudioPlayer.duration : content.duration
    readonly property color playedColor: Theme.playedWaveColor

    function toggle() { row.messages.playSound(content) }
    function seek(fraction) { if (isHeld && duration >= 1) AudioPlayer.seek(Math.floor(Math.max(0, Math.min(fraction, 1)) * duration)) }

    implicitWidth: Math.min(maximumWidth, 400)

    Rectangle {
        anchors.fill: parent
        radius: 16
        color: Theme.soundCardColor
    }
}
