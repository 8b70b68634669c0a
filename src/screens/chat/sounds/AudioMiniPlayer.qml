import QtQuick
import Kolta.Ui
import Kolta.Screens

// Below the header while a sound of the chat is played.
RoundedBox {
    id: player

    readonly property bool isVoice: AudioPlayer.title.startsWith("voice_")

    height: 68
    radius: 18
    color: Theme.playerColor
    borderWidth: 1
    borderColor: Qt.alpha(Theme.soundColor, AudioPlayer.isPlaying ? 0.4 : 0.15)
    shadowColor: Qt.alpha("black", Theme.dark ? 0.3 : 0.06)
    shadowOffset: 2
    shadowBlur: 8

    RoundedBox {
        z: -1
        anchors { fill: parent; margins: AudioPlayer.isPlaying ? -1 : 0 }
        radius: player.radius - anchors.margins
        shadowColor: Qt.alpha(Theme.soundColor, AudioPlayer.isPlaying ? 0.2 : 0.08)
        shadowBlur: AudioPlayer.isPlaying ? 16 : 8
    }
    PointerShield {
        anchors.fill: parent
    }
    SoundButton {
        id: button
        objectName: "miniPlayerButton"
        x: 14
        y: 10
        color: Theme.playerButtonColor
        signColor: Theme.signOnButtonColor
        iconSize: 22
        isPlaying: AudioPlayer.isPlaying
        isLoading: AudioPlayer.isLoading
        onClicked: AudioPlayer.toggle()
    }
    Column {
        x: 62
        width: close.x - x - 6
        anchors.verticalCenter: button.verticalCenter

        Label {
            objectName: "miniPlayerTitle"
            width: parent.width
            text: player.isVoice ? Texts.voiceTitle : Durations.soundName(AudioPlayer.title)
            font { pixelSize: 13; weight: 600 }
            elide: Text.ElideRight
        }
        Text {
            text: player.isVoice ? Texts.voicePosition.arg(Durations.hours(AudioPlayer.position))
                                 : Durations.hours(AudioPlayer.position) + " / " + Durations.hours(AudioPlayer.duration)
            color: Theme.textSecondaryColor
            font.pixelSize: 11
        }
    }
    IconButton {
        id: close
        objectName: "closeMiniPlayer"
        x: player.width - width - 12
        anchors.verticalCenter: button.verticalCenter
        implicitWidth: 28
        implicitHeight: 28
        icon: "close"
        iconSize: 16
        label: Texts.closePlayer
        onClicked: AudioPlayer.stop()

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: width / 2
            color: Theme.dark ? Qt.alpha("white", 0.08) : Qt.alpha("black", 0.05)
        }
    }
    SoundBar {
        anchors { left: parent.left; leftMargin: 16; right: parent.right; rightMargin: 16; bottom: parent.bottom; bottomMargin: 4 }
        hasThumb: true
        fraction: AudioPlayer.duration >= 1 ? AudioPlayer.position / AudioPlayer.duration : 0
        color: Theme.soundBarColor
        onSought: fraction => AudioPlayer.seek(Math.floor(fraction * AudioPlayer.duration))
    }
}
