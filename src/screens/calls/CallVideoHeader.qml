import QtQuick
import Kolta.Ui
import Kolta.Screens

// Name, duration and hints over the other side's video, with the shade that keeps them and the buttons readable.
Rectangle {
    id: header

    property real safeTop: 0

    objectName: "videoHeader"
    gradient: Gradient {
        GradientStop { position: 0; color: Qt.alpha("black", 0.55) }
        GradientStop { position: 0.22; color: "transparent" }
        GradientStop { position: 0.62; color: "transparent" }
        GradientStop { position: 1; color: Qt.alpha("black", 0.7) }
    }

    Column {
        x: 16
        y: header.safeTop + 10
        width: parent.width - 32
        spacing: 2

        Label {
            width: parent.width
            text: CurrentCall.peerName
            color: "white"
            font { pixelSize: 18; weight: 600 }
            horizontalAlignment: Text.AlignHCenter
            maximumLineCount: 1
        }
        CallFigures {
            anchors.horizontalCenter: parent.horizontalCenter
            text: CurrentCall.label
            color: Qt.alpha("white", 0.8)
            font.pixelSize: 14
        }
        CallHints {}
    }
}
