import QtQuick
import Kolta.Ui

// The background of the signed-out screens: soft light on the page's colour.
Rectangle {
    id: background

    default property alias content: front.data

    function tint(dark, darkOpacity, light, lightOpacity) {
        return Theme.dark ? Qt.alpha(dark, darkOpacity) : Qt.alpha(light, lightOpacity)
    }

    color: Theme.scaffoldBackgroundColor

    ShaderEffect {
        readonly property size size: Qt.size(width, height)
        readonly property color base: background.color
        readonly property color first: background.tint("#1e1e28", 0.8, "#e0e0e8", 0.12)
        readonly property color second: background.tint("#14141e", 0.5, "#eaeaf0", 0.08)
        readonly property color third: background.tint("#191923", 0.4, "#e5e5ed", 0.07)

        anchors.fill: parent
        visible: !Theme.lite
        blending: false
        fragmentShader: "qrc:/shaders/effects/shaders/glow.frag.qsb"
    }
    Item {
        id: front
        anchors.fill: parent
    }
}
