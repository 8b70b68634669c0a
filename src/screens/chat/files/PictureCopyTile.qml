import QtQuick
import Kolta.Ui
import Kolta.Screens

// One picture of several.
Pressable {
    id: tile

    required property pictureChoice picture
    required property bool isChosen

    width: 84
    height: 84
    radius: 10
    hasVeil: false
    Accessible.role: Accessible.CheckBox
    Accessible.name: Texts.photo
    Accessible.checked: isChosen

    Rectangle {
        anchors.fill: parent
        radius: tile.radius
        color: Qt.alpha("black", 0.26)
    }
    CachedImage {
        readonly property bool isOwn: tile.picture.ownFile !== ""

        anchors.fill: parent
        url: isOwn ? tile.picture.ownFile : tile.picture.url
        kind: isOwn ? "file" : ""
        cacheKey: isOwn ? "" : tile.picture.cacheKey
        roundness: 20 / 84
        sourceSize: Qt.size(84, 84)
    }
    Rectangle {
        anchors.fill: parent
        radius: tile.radius
        color: "transparent"
        border { width: tile.isChosen ? 2.5 : 0; color: Theme.smartColor }
    }
    Rectangle {
        anchors { top: parent.top; right: parent.right; margins: 5 }
        width: 20
        height: 20
        radius: 10
        color: tile.isChosen ? Theme.smartColor : Qt.alpha("black", 0.4)
        border { width: 1.5; color: Qt.alpha("white", tile.isChosen ? 1 : 0.7) }

        Icon {
            anchors.centerIn: parent
            visible: tile.isChosen
            name: "check"
            size: 14
            color: "white"
        }
    }
}
