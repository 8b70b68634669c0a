import QtQuick
import Kolta.Ui
import Kolta.Screens

// A piece of music or another recording.
SoundLine {
    id: audio

    implicitHeight: 92

    RoundedBox {
        id: tile
        x: 12
        y: 12
        width: 42
        height: 42
        radius: 10
        color: Theme.musicStartColor
        endColor: Theme.musicEndColor

        Icon {
            anchors.centerIn: parent
            name: "music_note"
            size: 22
            color: "white"
        }
    }
    Column {
        x: 64
        width: button.x - x - 8
        anchors.verticalCenter: tile.verticalCenter

        Label {
            width: parent.width
            text: audio.content.name
            font { pixelSize: 14; weight: 600 }
            wrapMode: Text.Wrap
            maximumLineCount: 2
            elide: Text.ElideRight
        }
        Text {
            width: parent.width
            text: Durations.hours(audio.position) + " / " + Durations.hours(audio.duration) + (audio.content.size === "" ? "" : "  ·  " + audio.content.size)
            color: Theme.textSecondaryColor
            font { pixelSize: 11; letterSpacing: 0.3 }
            elide: Text.ElideRight
        }
    }
    SoundButton {
        id: button
        objectName: "playSound" + audio.content.id
        x: audio.width - width - 12
        anchors.verticalCenter: tile.verticalCenter
        width: 38
        height: 38
        isPlaying: audio.isPlaying
        isLoading: audio.isLoading
        onClicked: audio.toggle()
    }
    SoundBar {
        x: 12
        y: 64
        width: audio.width - 24
        enabled: audio.isHeld
        isLoading: audio.isLoading
        fraction: audio.duration >= 1 ? audio.position / audio.duration : 0
        color: Theme.soundBarColor
        onSought: fraction => audio.seek(fraction)
    }
}
