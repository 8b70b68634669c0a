import QtQuick
import Kolta.Ui

// Where things burn that were below it. It takes no input.
BurnEffect {
    fire: Item {
        id: fire

        required property Item source
        required property int duration
        signal burnt()
        readonly property real density: Math.min(Screen.devicePixelRatio, 8192 / Math.max(1, width, height))

        ShaderEffectSource {
            id: picture
            visible: false
            sourceItem: fire.source
            textureSize: Qt.size(Math.ceil(fire.width * fire.density), Math.ceil(fire.height * fire.density))
            live: false
        }
        ShaderEffect {
            readonly property var source: picture
            readonly property size size: Qt.size(width, height)
            readonly property point corner: Qt.point(fire.x, fire.y)
            property real time: 0
            property real progress: 0

            anchors.fill: parent
            fragmentShader: "qrc:/shaders/effects/shaders/burn_dissolve.frag.qsb"
            NumberAnimation on time { to: fire.duration / 1000; duration: fire.duration }
            NumberAnimation on progress {
                to: 1
                duration: fire.duration
                easing { type: Easing.BezierSpline; bezierCurve: [0.42, 0, 0.58, 1, 1, 1] }
                onFinished: fire.burnt()
            }
        }
    }
}
