import QtQuick
import Kolta.Ui

// A person's or chat's picture, or the first letter of the name. Square unless a radius is given.
Rectangle {
    id: avatar

    property string url
    property string name
    property real size: 40
    readonly property bool hasPicture: picture.status === Image.Ready

    implicitWidth: size
    implicitHeight: size
    color: Theme.dark ? "#2c2c2e" : "#e5e5ea"

    Text {
        anchors.centerIn: parent
        visible: !avatar.hasPicture
        text: Names.initial(avatar.name)
        color: Theme.foregroundColor
        font { pixelSize: 0.42 * avatar.size; weight: 600 }
        textFormat: Text.PlainText
    }
    RoundedImage {
        id: picture
        anchors.fill: parent
        url: avatar.url
        radius: avatar.radius
        sourceSize: Qt.size(avatar.size * Screen.devicePixelRatio, avatar.size * Screen.devicePixelRatio)
    }
}
