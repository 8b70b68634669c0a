import QtQuick
import Kolta.Ui
import Kolta.Screens

// Moves the text of a message that was sent with an effect.
Loader {
    id: place

    required property MessageRowItem row
    required property Item moved

    active: row.textEffect !== null && !row.textEffect.isAtRest && !row.look.layout.isJumbo
    sourceComponent: TextEffectView {
        text: place.moved
        effect: place.row.textEffect
    }
}
