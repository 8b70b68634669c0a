import QtQuick
import QtMultimedia
import Kolta.Screens

// The other side's camera, over the whole of its place.
VideoOutput {
    id: output

    readonly property size pixels: Qt.size(width * Screen.devicePixelRatio, height * Screen.devicePixelRatio)

    function announce() { CurrentCall.showPeerIn(videoSink, pixels) }

    objectName: "peerVideo"
    fillMode: VideoOutput.PreserveAspectCrop
    Component.onCompleted: announce()
    onPixelsChanged: resting.restart()

    Timer {                                 // the server needn't hear every step of a window that is being resized
        id: resting
        interval: 200
        onTriggered: output.announce()
    }
}
