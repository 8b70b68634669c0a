import QtQuick
import Kolta.Ui
import Kolta.Screens

Pressable {
    id: tile

    property alias albumId: cover.albumId
    property string title
    property bool isSelected: false

    radius: 14
    Accessible.role: Accessible.Button
    Accessible.name: title

    AlbumCover {
        id: cover
    }
    Rectangle {
        anchors.fill: parent
        radius: 14
        color: Theme.cardColor
    }
    Icon {
        anchors.centerIn: parent
        visible: cover.path === ""
        name: "photo_library"
        size: 36
        color: Theme.textSecondaryColor
    }
    RoundedImage {
        anchors.fill: parent
        radius: 14
        url: cover.path
        kind: "file"
        sourceSize: Qt.size(300, 300)
    }
    RoundedClip {
        anchors.fill: parent
        radius: 14
        Rectangle {
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            height: 56
            gradient: Gradient {
                GradientStop { position: 0; color: "transparent" }
                GradientStop { position: 1; color: Qt.alpha("black", 0.7) }
            }
        }
    }
    Column {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 10 }

        Label {
            width: parent.width
            text: tile.title
            color: "white"
            font { pixelSize: 13; weight: 600 }
        }
        Text {
            text: cover.count
            color: Qt.alpha("white", 0.7)
            font.pixelSize: 11
        }
    }
    Rectangle {
        anchors.fill: parent
        visible: tile.isSelected
        radius: 14
        color: "transparent"
        border { width: 2.5; color: Theme.accentColor }

        Rectangle {
            anchors { right: parent.right; top: parent.top; margins: 8 }
            width: 22
            height: 22
            radius: 11
            color: Theme.accentColor

            Icon {
                anchors.centerIn: parent
                name: "check"
                size: 16
                color: Theme.onAccentColor
            }
        }
    }
}
