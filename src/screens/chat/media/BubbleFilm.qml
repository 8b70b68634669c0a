import QtQuick
import Kolta.Ui

// The picture of a film in its bubble, over the still one. While it has no player its last one stays: it goes on from there.
Loader {
    id: place

    property var player: null
    property string film                    // names it: another one's picture doesn't stay
    property var drawn: null                // the film whose picture is here
    property vector4d corners
    readonly property Item picture: item ? item.picture : null          // without its corners

    active: (player !== null || drawn === film) && GraphicsInfo.api === GraphicsInfo.OpenGL
    sourceComponent: RoundedClip {
        corners: place.corners
        opacity: place.drawn === place.film ? 1 : 0.01      // a film begins once its place is drawn
        readonly property Item picture: surface
        Behavior on opacity { NumberAnimation { duration: Motion.ms(220); easing: Motion.easeOut } }

        VideoSurface {
            id: surface
            anchors.fill: parent
            player: place.player
            onBegun: place.drawn = place.film
        }
    }
}
