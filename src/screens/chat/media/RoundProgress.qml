import QtQuick
import Kolta.Ui

// How far a round video has come, on its way here or to the service.
Rectangle {
    id: round

    property real size: 40
    property var progress: null             // 0 to 1, or null when it is not known
    property color strokeColor: Theme.accentColor
    property string text

    width: size + 12
    height: size + 12
    radius: height / 2
    color: Qt.alpha("black", 0.5)

    HoneycombLoader {
        anchors.centerIn: parent
        size: round.size
        progress: round.progress
        colors: [round.strokeColor, round.strokeColor]
        trackColor: Qt.alpha("white", 0.24)
    }
    Text {
        anchors.centerIn: parent
        text: round.text
        color: "white"
        font { pixelSize: 10; weight: 600 }
    }
}
