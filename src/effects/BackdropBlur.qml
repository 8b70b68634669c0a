import QtQuick
import Qt5Compat.GraphicalEffects

// The work behind LiteBlur.
Item {
    id: blur

    property Item backdrop
    property real sigma: 20

    readonly property real shrink: 4            // blurred small and shown large: nobody sees the difference
    readonly property real margin: sigma * 2    // so that the edges know what lies beyond them
    // Reads every place on the way up, and so follows when any of them moves.
    readonly property rect area: {
        const here = placeInWindow(blur), there = placeInWindow(backdrop)
        return Qt.rect(here.x - there.x - margin, here.y - there.y - margin, width + 2 * margin, height + 2 * margin)
    }

    function placeInWindow(item) {
        let x = 0, y = 0
        for (; item; item = item.parent) {
            x += item.x
            y += item.y
        }
        return Qt.point(x, y)
    }

    ShaderEffectSource {
        id: picture
        visible: false
        sourceItem: blur.backdrop
        sourceRect: blur.area
        textureSize: Qt.size(Math.ceil(blur.area.width / blur.shrink), Math.ceil(blur.area.height / blur.shrink))
    }
    FastBlur {
        x: -blur.margin
        y: -blur.margin
        width: blur.area.width / blur.shrink
        height: blur.area.height / blur.shrink
        scale: blur.shrink
        transformOrigin: Item.TopLeft
        layer { enabled: true; smooth: true }
        source: picture
        radius: blur.sigma * 3.3 / blur.shrink
    }
}
