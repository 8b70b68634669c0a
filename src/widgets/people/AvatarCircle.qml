import QtQuick
import Kolta.Ui

// A person's or chat's picture; without one an icon or the first letter of the name. Square unless a radius is given.
Rectangle {
    id: avatar

    property string url
    property string name
    property string icon                    // in place of the letter
    property real size: 40
    property real letterSize: 0.42 * size
    property alias letterColor: letter.color
    property real iconSize: 0.48 * size
    property color iconColor: Theme.textSecondaryColor
    readonly property bool hasPicture: picture.status === Image.Ready

    implicitWidth: size
    implicitHeight: size
    color: Theme.cardColor

    Label {
        id: letter
        anchors.centerIn: parent
        visible: !avatar.hasPicture && avatar.icon === ""
        text: Names.initial(avatar.name)
        font { pixelSize: avatar.letterSize; weight: 600 }
    }
    Icon {
        anchors.centerIn: parent
        visible: !avatar.hasPicture && name !== ""
        name: avatar.icon
        size: avatar.iconSize
        color: avatar.iconColor
    }
    CachedImage {
        id: picture
        anchors.fill: parent
        url: avatar.url
        roundness: 2 * avatar.radius / avatar.size
        sourceSize: Qt.size(avatar.size, avatar.size)
    }
}
