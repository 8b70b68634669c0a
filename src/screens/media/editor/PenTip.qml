import QtQuick
import Kolta.Screens

// Where the pen would draw, and how broadly.
Rectangle {
    id: tip

    required property PhotoPen pen
    readonly property bool isBroad: ![PenShape.Hand, PenShape.Cells, PenShape.Softness].includes(pen.shape)

    x: pen.place.x - width / 2
    y: pen.place.y - height / 2
    width: isBroad ? Math.max(4, pen.width) : 8
    height: width
    radius: width / 2
    color: "transparent"
    border { width: 1; color: Qt.alpha("black", 0.6) }

    Rectangle {
        anchors { fill: parent; margins: 1 }
        radius: width / 2
        color: "transparent"
        border { width: 1; color: Qt.alpha("white", 0.9) }
    }
}
