import QtQuick

// A light passes over its children from left to right, again and again: their shapes take its colours.
Item {
    id: shine

    property color color                    // before and behind the light
    property color highlight
    property real reach                     // of the light to either side; 1 is the whole width

    layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: ShaderEffect {
        property color color: shine.color
        property color highlight: shine.highlight
        property real reach: shine.reach
        property real centre: time * (2 * reach + 1.2) - 0.1 - reach
        property real time

        fragmentShader: "qrc:/shaders/effects/shaders/shine.frag.qsb"
        NumberAnimation on time { from: 0; to: 1; duration: 1800; loops: Animation.Infinite }
    }
}
