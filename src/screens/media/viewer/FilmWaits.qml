import QtQuick
import Kolta.Ui

// Lies over a film that should play and stands still.
Loader {
    id: sign

    required property bool isWaiting
    property bool isLate: false             // most go on before that could be read

    onIsWaitingChanged: isLate = false
    active: isLate
    sourceComponent: Rectangle {
        objectName: "filmWaits"
        width: 72
        height: 72
        radius: 16
        color: Qt.alpha("black", 0.45)
        HoneycombLoader {
            anchors.centerIn: parent
            size: 48
            colors: ["white", "white"]
            trackColor: Qt.alpha("white", 0.24)
        }
    }

    Timer {
        running: sign.isWaiting
        interval: 800
        onTriggered: sign.isLate = true
    }
}
