import QtQuick
import Kolta.Ui
import Kolta.Screens

// One of the pictures and videos that are sent together.
Item {
    id: tile

    required property previewedFile file
    required property int index
    readonly property int number: index + 1
    property bool isNear: true              // to what can be seen
    property alias removeButton: removeButton
    signal removed()

    Rectangle {
        anchors.fill: parent
        radius: 8
        color: Theme.unloadedPictureColor
    }
    RoundedImage {
        id: picture
        anchors.fill: parent
        url: tile.isNear ? tile.file.picturePath : ""
        kind: "file"
        radius: 8
        sourceSize: Qt.size(width, height)
    }
    Icon {
        anchors.centerIn: parent
        visible: tile.file.isVideo || tile.file.picturePath === "" || picture.status === Image.Error
        name: tile.file.isVideo ? "videocam" : "broken_image"
        size: 36
        color: Qt.alpha("white", 0.54)
    }
    IconButton {
        id: removeButton
        objectName: "removeMedium" + tile.number
        x: 4
        y: 4
        width: 22
        height: 22
        icon: "close"
        iconSize: 14
        color: "white"
        label: Texts.remove
        onClicked: tile.removed()

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: 11
            color: Qt.alpha("black", 0.54)
        }
    }
    Rectangle {
        anchors { right: parent.right; top: parent.top; margins: 4 }
        width: 24
        height: 24
        radius: 12
        color: Theme.accentColor
        Label {
            anchors.centerIn: parent
            text: tile.number
            color: Theme.onAccentColor
            font { pixelSize: 12; weight: 600 }
        }
    }
    component Badge: Rectangle {
        anchors { bottom: parent.bottom; margins: 4 }
        width: childrenRect.width + 8
        height: childrenRect.height + 4
        radius: 4
        color: Qt.alpha("black", 0.54)
    }
    Badge {
        anchors.left: parent.left
        visible: tile.file.isVideo
        Icon {
            x: 4
            y: 2
            name: "play_arrow"
            size: 14
            color: "white"
        }
    }
    Badge {
        anchors.right: parent.right
        visible: tile.file.sizeText !== ""
        Label {
            x: 4
            y: 2
            text: tile.file.sizeText
            color: "white"
            font.pixelSize: 10
        }
    }
}
