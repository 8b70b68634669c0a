import QtQuick
import Kolta.Ui

// A photo of the profile on its plate.
Rectangle {
    id: plate

    property alias url: picture.url
    property alias cacheKey: picture.cacheKey

    radius: 12
    color: Theme.cardColor

    Icon {
        anchors.centerIn: parent
        visible: picture.status === Image.Error || picture.url === ""
        name: "broken_image"
        size: 20
        color: Theme.textSecondaryColor
    }
    RoundedImage {
        id: picture
        anchors.fill: parent
        radius: plate.radius
        sourceSize: Qt.size(plate.width, plate.height)
    }
}
