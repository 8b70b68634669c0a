import QtQuick
import Kolta.Ui
import Kolta.Screens

// Moves the text of a message that was sent with an effect. One that is too tall for a texture stays as it is.
Loader {
    id: place

    required property MessageRowItem row
    required property Item moved

    active: row.textEffect !== null && !row.textEffect.isAtRest && !row.look.layout.isJumbo
            && moved.height * Screen.devicePixelRatio <= 8192
    sourceComponent: TextEffectView {
        text: place.moved
        effect: place.row.textEffect
    }
}
