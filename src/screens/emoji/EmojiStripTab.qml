import QtQuick
import Kolta.Ui

// One circle of the strip that leads to packs of emoji.
Pressable {
    id: tab

    property string name
    property string url                     // of its picture
    property string icon: "sentiment_satisfied"         // without one
    property bool isChosen: false

    implicitWidth: 40
    implicitHeight: 40
    radius: 20
    Accessible.role: Accessible.PageTab
    Accessible.name: name

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: 20
        visible: tab.isChosen
        color: Theme.selectedColor
    }
    OutlinedIcon {
        anchors.centerIn: parent
        visible: picture.status !== Image.Ready && (tab.url === "" || picture.status === Image.Error)
        name: tab.icon
        size: 22
        color: Theme.textSecondaryColor
    }
    CachedImage {
        id: picture
        anchors.centerIn: parent
        width: 26
        height: 26
        url: tab.url
        kind: "sticker"
        sourceSize: Qt.size(26, 26)
        fillMode: Image.PreserveAspectFit
    }
    Tip {
        text: tab.name
    }
}
