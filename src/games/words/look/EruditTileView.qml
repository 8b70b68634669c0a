import QtQuick
import Kolta.Ui

// A letter tile that isn't part of the board's picture.
Item {
    id: tile

    property string letter
    property int value: 0                   // none is shown for 0
    property real size: 42
    property bool lifted: false
    property bool elevated: false
    property bool square: false
    property color borderColor: "transparent"
    property real depth: elevated ? 1 : 0

    width: size
    height: square ? size : 1.06 * size
    transform: Translate {
        y: tile.lifted ? -6 : 0
        Behavior on y { NumberAnimation { duration: Motion.ms(120) } }
    }
    Behavior on depth { NumberAnimation { duration: Motion.ms(120) } }

    RoundedBox {
        anchors.fill: parent
        radius: body.radius
        shadowColor: Qt.alpha("black", 0.18 + 0.22 * tile.depth)
        shadowOffset: 1 + 4 * tile.depth
        shadowBlur: 2 + 8 * tile.depth
    }
    Rectangle {
        id: body
        anchors.fill: parent
        radius: 5
        antialiasing: true
        gradient: Gradient {
            GradientStop { position: 0; color: EruditColors.tileTop }
            GradientStop { position: 1; color: EruditColors.tileBottom }
        }
    }
    RoundedBox {
        anchors.fill: parent
        radius: body.radius
        borderWidth: 2.5
        borderColor: tile.borderColor
        Behavior on borderColor { ColorAnimation { duration: Motion.ms(120) } }
    }
    Label {
        anchors { centerIn: parent; alignWhenCentered: false }
        text: tile.letter
        color: EruditColors.letter
        font { pixelSize: Math.max(1, Math.round(0.58 * tile.size)); weight: 800 }
        renderType: Text.QtRendering        // stays sharp while it is zoomed or turned
    }
    Label {
        anchors { right: parent.right; rightMargin: 0.07 * tile.size; top: parent.top; topMargin: 0.03 * tile.size }
        visible: tile.value > 0
        text: tile.value
        color: Qt.alpha(EruditColors.letter, 0.8)
        font { pixelSize: Math.max(1, Math.round(0.24 * tile.size)); weight: 700 }
        renderType: Text.QtRendering
    }
}
