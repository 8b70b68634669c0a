import QtQuick
import Kolta.Ui

// Something to be done with a person or a group, in a row of such tiles.
Pressable {
    id: tile

    property alias icon: picture.name
    property alias label: words.text

    width: parent.share
    implicitHeight: 72
    radius: 14
    Accessible.role: Accessible.Button
    Accessible.name: label

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: tile.radius
        color: Theme.cardColor
    }
    Column {
        anchors { left: parent.left; right: parent.right; margins: 1; verticalCenter: parent.verticalCenter }
        spacing: 6

        Icon {
            id: picture
            anchors.horizontalCenter: parent.horizontalCenter
            size: 24
            color: Theme.accentColor
        }
        Label {
            id: words
            width: parent.width
            font.pixelSize: 12
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: 11
            horizontalAlignment: Text.AlignHCenter
            maximumLineCount: 1
        }
    }
}
