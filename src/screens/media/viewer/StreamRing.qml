import QtQuick
import Kolta.Ui
import Kolta.Screens

// A film's way from the service while it plays.
Rectangle {
    id: ring

    property string key
    property real size: 18

    width: size + 10
    height: size + 10
    radius: height / 2
    visible: stream.isKnown
    color: Qt.alpha("black", 0.38)

    StreamProgress {
        id: stream
        key: ring.key
    }
    HoneycombLoader {
        anchors.centerIn: parent
        size: ring.size
        strokeWidth: 2
        colors: ["white", Qt.alpha("white", 0.7)]
        progress: stream.progress > 0.02 ? stream.progress : null
    }
}
