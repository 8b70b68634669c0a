import QtQuick
import Kolta.Ui
import Kolta.Screens

// All that the camera sees. Fingers or the wheel zoom; a double click turns to the other camera.
Item {
    id: view

    required property StoryCapture capture

    HoneycombLoader {
        anchors.centerIn: parent
        visible: view.capture.camera === null && view.capture.error === ""
        size: 24
        strokeWidth: 3
        colors: ["white", "white"]
    }
    Loader {
        objectName: "storyCameraPicture"
        anchors.centerIn: parent
        width: Math.min(view.width, view.height * view.capture.shape)
        height: width / view.capture.shape
        active: view.capture.camera !== null
        sourceComponent: CameraPicture { camera: view.capture.camera }
    }
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 96
        width: zoom.implicitWidth + 20
        height: 26
        radius: 13
        visible: zoom.text !== "" && view.capture.camera !== null
        color: Theme.buttonOnPictureColor

        Label {
            id: zoom
            objectName: "storyZoom"
            anchors.centerIn: parent
            text: view.capture.zoomLabel
            color: "white"
            font { pixelSize: 13; weight: 600 }
        }
    }
    MouseArea {
        anchors.fill: parent
        onDoubleClicked: view.capture.flip()
        onWheel: event => view.capture.zoomTo(view.capture.zoom * Math.pow(1.1, event.angleDelta.y / 120))
    }
    PinchHandler {
        property real baseZoom

        target: null
        onActiveChanged: baseZoom = view.capture.zoom
        onActiveScaleChanged: if (active) view.capture.zoomTo(baseZoom * activeScale)
    }
}
