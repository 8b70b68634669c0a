import QtQuick

// Cuts rounded corners out of a texture: of an item's layer, or of an Image.
ShaderEffect {
    property var source
    property real radius: 0
    property vector4d corners: Qt.vector4d(radius, radius, radius, radius)
    property vector4d part: Qt.vector4d(0, 0, 1, 1)
    readonly property size size: Qt.size(width, height)
    readonly property real pixelRatio: Screen.devicePixelRatio

    fragmentShader: "qrc:/shaders/effects/shaders/rounded.frag.qsb"
}
