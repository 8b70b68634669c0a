import QtQuick
import Kolta.Ui

// The picture of a film in its bubble, over the still one. While it has no player its last one stays: it goes on from there.
Loader {
    id: place

    property var player: null
    property string film                    // names it: another one's picture doesn't stay
    property var drawn: null                // the film whose picture is here
    property vector4d corners

    active: (player !== null || drawn === film) && GraphicsInfo.api === GraphicsInfo.OpenGL
    sourceComponent: RoundedClip {
        corners: place.corners
        opacity: place.drawn === place.film ? 1 : 0.01      // a film begins once its place is drawn
        Behavior on opacity { NumberAnimation { duration: Motion.ms(220); easing: Motion.easeOut } }

        VideoSurface {
            anchors.fill: parent
            player: place.player
            onBegun: place.drawn = place.film
        }
    }
}
