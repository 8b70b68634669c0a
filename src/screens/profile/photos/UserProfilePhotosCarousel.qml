import QtQuick
import Kolta.Ui
import Kolta.Screens

// The photos of somebody's profile side by side. Without any it takes no place.
ListView {
    id: strip

    property alias userId: photos.userId

    objectName: "personPhotos"
    implicitHeight: 200
    visible: count > 0
    orientation: ListView.Horizontal
    spacing: 8
    header: Item { width: 16 }
    footer: Item { width: 16 }
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    model: photos.tiles
    onCountChanged: positionViewAtBeginning()

    PersonPhotos {
        id: photos
    }
    delegate: Pressable {
        id: tile

        required property int index
        required property var modelData

        objectName: "personPhoto" + index
        width: 160
        height: 200
        radius: 14
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: Texts.personPhoto
        onActiveFocusChanged: if (activeFocus && KeyboardFocus.isShown) strip.currentIndex = index
        onClicked: Navigator.showPopup("FullscreenPhotoViewer", { photoUrls: photos.addresses, initialIndex: index })

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: tile.radius
            color: Theme.cardColor

            Icon {
                anchors.centerIn: parent
                visible: picture.url === "" || picture.status === Image.Error
                name: "broken_image"
                size: 32
                color: Qt.alpha(Theme.textSecondaryColor, 0.6)
            }
            RoundedImage {
                id: picture
                anchors.fill: parent
                radius: tile.radius
                url: tile.modelData.url
                cacheKey: tile.modelData.cacheKey
                sourceSize: Qt.size(tile.width, tile.height)
            }
        }
    }
}
