import QtMultimedia

// What a camera sees, over the whole of its place.
VideoOutput {
    id: output

    property var camera                     // a CameraDevice

    objectName: "livePicture"
    fillMode: VideoOutput.PreserveAspectCrop
    onCameraChanged: if (camera) camera.showIn(videoSink)
}
