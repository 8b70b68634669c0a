import QtQuick
import Kolta.Ui

// A word under an effect that plays on and on.
Item {
    property alias text: word.text
    property alias font: word.font
    property alias effect: player.name
    property alias isPlaying: player.isEndless

    implicitWidth: word.implicitWidth
    implicitHeight: word.implicitHeight

    TextEffect {
        id: player
    }
    Label {
        id: word
    }
    Loader {
        active: !player.isAtRest
        sourceComponent: TextEffectView {
            text: word
            effect: player
        }
    }
}
