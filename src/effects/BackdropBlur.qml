import QtQuick

// The work behind LiteBlur: the backdrop is blurred small, in two directions, and shown large.
Item {
    id: blur

    property Item backdrop
    property real sigma: 20

    readonly property real shrink: sigma / 5
    readonly property real margin: sigma * 3    // so that the edges know what lies beyond them
    readonly property size smallSize: Qt.size(Math.ceil(area.width / shrink), Math.ceil(area.height / shrink))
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

    component Pass: ShaderEffect {
        required property var source
        required property vector2d stride
        readonly property real reach: 14
        width: blur.smallSize.width
        height: blur.smallSize.height
        fragmentShader: "qrc:/shaders/effects/shaders/blur.frag.qsb"
    }

    ShaderEffectSource {
        id: picture
        visible: false
        sourceItem: blur.backdrop
        sourceRect: blur.area
        textureSize: Qt.size(Math.ceil(blur.area.width / 2), Math.ceil(blur.area.height / 2))
    }
    Pass {
        id: across
        source: picture
        stride: Qt.vector2d(1 / width, 0)
    }
    ShaderEffectSource {
        id: halfDone
        visible: false
        sourceItem: across
        hideSource: true
        textureSize: blur.smallSize
    }
    Pass {
        x: -blur.margin
        y: -blur.margin
        source: halfDone
        stride: Qt.vector2d(0, 1 / height)
        scale: blur.shrink
        transformOrigin: Item.TopLeft
        layer { enabled: true; smooth: true; textureSize: blur.smallSize }
    }
}
