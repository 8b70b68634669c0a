import QtQuick
import Kolta.Ui

// One line in the middle, with its emoji as pictures. It shrinks until it fits; at `smallestSize` it is cut.
Item {
    id: line

    property alias text: words.text
    property alias color: words.color
    property int size: 14
    property int smallestSize: size
    property int weight: 600

    implicitHeight: Math.ceil(metrics.height)

    TextMetrics {
        id: metrics
        text: line.text + "  "              // pictures are a little wider than their letters
        font { pixelSize: line.size; weight: line.weight }
    }
    RichText {
        id: words
        anchors.centerIn: parent
        maximumWidth: Math.max(1, line.width)
        maximumLineCount: 1
        font.pixelSize: Math.max(line.smallestSize, Math.min(line.size, Math.floor(line.size * line.width / metrics.advanceWidth)))
        font.weight: line.weight
    }
}
