import QtQuick

// A bubble as it was when this was made: it may scroll, change or be deleted meanwhile.
ShaderEffectSource {
    id: picture

    required property Item bubble

    // A picture of the picture: the inner one goes with the bubble.
    sourceItem: ShaderEffectSource {
        width: picture.textureSize.width
        height: picture.textureSize.height
        sourceItem: picture.bubble
        textureSize: picture.textureSize
        live: false
    }
    live: false
    Component.onCompleted: {
        if (bubble === null)
            return
        const density = Math.min(Screen.devicePixelRatio, 8192 / Math.max(1, bubble.width, bubble.height))
        textureSize = Qt.size(bubble.width * density, bubble.height * density)
    }
}
