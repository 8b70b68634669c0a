import QtQuick
import Kolta.Ui
import Kolta.Screens

// A voice message: its waveform, in which any place can be played, and what is said in it.
SoundLine {
    id: voice

    implicitHeight: 66 + (transcript.height > 0 ? transcript.height + 4 : 6)

    SoundButton {
        id: button
        objectName: "playSound" + voice.content.id
        x: 10
        y: 8
        isPlaying: voice.isPlaying
        isLoading: voice.isLoading
        onClicked: voice.toggle()
    }
    SoundWave {
        id: wave
        objectName: "soundWave" + voice.content.id
        x: 54
        y: 8
        width: voice.width - x - 12
        height: 36
        wave: voice.content.wave
        progress: voice.duration >= 1 ? voice.position / voice.duration : 0
        playedColor: voice.playedColor
        color: Theme.unplayedWaveColor

        Loader {
            anchors.fill: parent
            active: voice.isLoading
            sourceComponent: Item {
                clip: true
                Rectangle {
                    id: scanner
                    width: 0.28 * parent.width
                    height: parent.height
                    gradient: Gradient {
                        orientation: Gradient.Horizontal
                        GradientStop { position: 0; color: "transparent" }
                        GradientStop { position: 0.5; color: Qt.alpha(voice.playedColor, 0.55) }
                        GradientStop { position: 1; color: "transparent" }
                    }
                    NumberAnimation on x {
                        from: -scanner.width
                        to: wave.width
                        duration: 1200
                        loops: Animation.Infinite
                    }
                }
            }
        }
        MouseArea {
            anchors.fill: parent
            enabled: voice.isHeld
            preventStealing: true
            cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
            onPressed: mouse => voice.seek(mouse.x / width)
            onPositionChanged: mouse => voice.seek(mouse.x / width)
        }
    }
    TranscriptView {
        id: transcript
        x: 12
        y: 66
        width: voice.width - 24
        sound: voice.content
        isMine: voice.row.look.isMine
    }
    Text {
        x: 54
        y: 50
        text: Durations.minutes(voice.position) + " / " + Durations.minutes(voice.duration) + (voice.content.size === "" ? "" : "  ·  " + voice.content.size)
        color: Theme.textSecondaryColor
        font { pixelSize: 11; letterSpacing: 0.3 }
    }
}
