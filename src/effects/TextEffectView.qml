import QtQuick
import Kolta.Ui

// Shows a text under an effect, in the text's own place. The text itself stays there for the pointer.
ShaderEffect {
    id: view

    required property Item text
    required property TextEffect effect
    readonly property var source: picture
    readonly property var kept: emoji       // keeps its own colours
    readonly property real time: effect.time
    readonly property real isGold: effect.isGold
    readonly property bool isColored: effect.isGold || effect.isRainbow

    parent: text.parent
    x: text.x
    y: text.y
    width: text.width
    height: text.height
    transform: Matrix4x4 { matrix: view.effect.matrix(view.width, view.height, view.time) }
    fragmentShader: isColored ? "qrc:/shaders/effects/shaders/text_colors.frag.qsb" : ""

    ShaderEffectSource {                    // a child: else the text would hold on to its window (Qt 6.4)
        id: picture
        visible: false
        sourceItem: view.text
        hideSource: true
        smooth: view.time < 1               // a text that rests between two pixels stays sharp
    }
    Item {
        id: emojiPlaces
        width: view.width
        height: view.height

        Repeater {
            model: view.isColored ? view.text.emojiRects ?? [] : []

            Rectangle {
                x: modelData.x
                y: modelData.y
                width: modelData.width
                height: modelData.height
                color: "white"
            }
        }
    }
    ShaderEffectSource {
        id: emoji
        visible: false
        sourceItem: emojiPlaces
        hideSource: true
    }
}
