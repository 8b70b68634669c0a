import QtQuick
import Kolta.Ui
import Kolta.Screens

// What lies behind the messages of an open chat: soft lights that move on a little with every message sent, and a field
// of faint symbols. Both are laid out for the whole window, so they stand still while the chat's place changes.
Rectangle {
    id: background

    readonly property alias phase: lights.phase

    function pulse() {
        if (Theme.lite)
            return
        motion.stop()
        motion.from = lights.phase
        motion.to = lights.phase + 0.55
        motion.start()
    }

    clip: true
    layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software       // at rest it costs one picture, whatever moves above it
    color: Theme.scaffoldBackgroundColor
    Component.onCompleted: pulse()

    WanderingLights {
        id: lights
    }
    NumberAnimation {
        id: motion
        target: lights
        property: "phase"
        duration: Motion.ms(1200)
        easing.type: Easing.OutCubic
    }
    ShaderEffect {
        readonly property size size: Qt.size(width, height)
        readonly property color base: background.color
        readonly property color colorA: Theme.glowAColor
        readonly property color colorB: Theme.glowBColor
        readonly property color colorC: Theme.glowCColor
        readonly property color colorD: Theme.glowDColor
        readonly property vector4d placesAB: lights.firstTwo
        readonly property vector4d placesCD: lights.lastTwo

        width: Window.width
        height: Window.height
        blending: false
        fragmentShader: "qrc:/shaders/effects/shaders/wandering.frag.qsb"
    }
    GlyphField {
        width: Window.width
        height: Window.height
        visible: !Theme.lite
        images: GlyphImages
        isDark: Theme.dark
    }
}
