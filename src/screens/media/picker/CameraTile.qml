import QtQuick
import Kolta.Ui
import Kolta.Screens

// Opens the camera, and shows what it sees.
Pressable {
    id: tile

    required property InlineCamera camera
    readonly property bool isLive: camera.camera !== null

    objectName: "cameraTile"
    radius: 10
    Accessible.role: Accessible.Button
    Accessible.name: Texts.camera

    Rectangle {
        anchors.fill: parent
        radius: 10
        color: Theme.cardColor
    }
    Loader {
        anchors.fill: parent
        active: tile.isLive
        sourceComponent: RoundedClip {
            radius: 10
            CameraPicture {
                anchors.fill: parent
                camera: tile.camera.camera
            }
        }
    }
    Rectangle {
        anchors.centerIn: parent
        width: 46
        height: 46
        radius: 23
        color: Qt.alpha("black", tile.isLive ? 0.4 : 0.25)

        Icon {
            anchors.centerIn: parent
            name: "photo_camera"
            size: 22
            color: "white"
            opacity: tile.camera.hasFailed && !tile.isLive ? 0.5 : 1
        }
    }
}
