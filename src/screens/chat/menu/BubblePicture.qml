import QtQuick

// A bubble as it was when this was made: it may scroll or change meanwhile.
ShaderEffectSource {
    required property Item bubble
    readonly property real bubbleWidth: bubble ? bubble.width : 0
    readonly property real bubbleHeight: bubble ? bubble.height : 0
    readonly property real density: Math.min(Screen.devicePixelRatio, 8192 / Math.max(1, bubbleWidth, bubbleHeight))

    sourceItem: bubble
    textureSize: Qt.size(bubbleWidth * density, bubbleHeight * density)
    live: false
}
