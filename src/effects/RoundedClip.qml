import QtQuick

// Clips its children to rounded corners. Costs a layer while any corner is rounded, so set the radius to 0 when the
// corners can't be seen. For pictures use RoundedImage, for plain plates RoundedBox.
Item {
    id: rounded

    property real radius: 0
    property vector4d corners: Qt.vector4d(radius, radius, radius, radius)
    readonly property bool isRounded: corners.x > 0 || corners.y > 0 || corners.z > 0 || corners.w > 0
    readonly property bool hasShaders: GraphicsInfo.api !== GraphicsInfo.Software

    clip: !isRounded || !hasShaders
    layer.enabled: isRounded && hasShaders
    layer.effect: RoundedShader {
        corners: rounded.corners
    }
}
