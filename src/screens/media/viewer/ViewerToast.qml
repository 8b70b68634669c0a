import QtQuick
import Kolta.Ui

// Says what has become of a picture or film; the next one takes its place.
Rectangle {
    id: toast

    property bool isError: false
    property bool moves: true
    property real shift: 0                  // of its own height

    function show(text, isError) {
        message.text = text
        toast.isError = isError
        motion.restart()
    }

    width: line.width + 32
    height: 44
    radius: 22
    visible: opacity > 0
    opacity: 0
    color: isError ? Qt.alpha(Theme.urgentColor, 0.9) : Qt.alpha("white", 0.15)
    transform: Translate { y: toast.moves ? toast.shift * toast.height : 0 }

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: parent.radius
        visible: !toast.isError
        color: Qt.alpha("black", 0.6)       // it may lie on a bright picture
    }
    Row {
        id: line
        anchors.centerIn: parent
        spacing: 8

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            name: toast.isError ? "error_outline" : "check_circle"
            size: 20
            color: toast.isError ? "white" : Theme.accentColor
        }
        Text {
            id: message
            objectName: "viewerToast"
            anchors.verticalCenter: parent.verticalCenter
            color: "white"
            font { pixelSize: 14; weight: 500 }
        }
    }
    SequentialAnimation {
        id: motion
        ParallelAnimation {
            NumberAnimation { target: toast; property: "opacity"; from: 0; to: 1; duration: Motion.ms(330) }
            NumberAnimation { target: toast; property: "shift"; from: 0.3; to: 0; duration: Motion.ms(330); easing: Motion.easeOut }
        }
        PauseAnimation { duration: 1320 }
        ParallelAnimation {
            NumberAnimation { target: toast; property: "opacity"; to: 0; duration: Motion.ms(550) }
            NumberAnimation { target: toast; property: "shift"; to: -0.3; duration: Motion.ms(550); easing.type: Easing.InQuad }
        }
    }
}
