import QtQuick
import Kolta.Ui

// The background of the signed-out screens: soft light on the page's colour.
Rectangle {
    id: background

    default property alias content: front.data

    color: Theme.scaffoldBackgroundColor

    ShaderEffect {
        readonly property size size: Qt.size(width, height)
        readonly property color base: background.color
        readonly property color first: Theme.startGlowAColor
        readonly property color second: Theme.startGlowBColor
        readonly property color third: Theme.startGlowCColor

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
