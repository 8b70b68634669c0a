import QtQuick
import Kolta.Ui
import Kolta.Screens

// The photos of the user's own profile in a row, and the place for another one.
Item {
    id: section

    function reveal(tile) {
        strip.contentX = Math.max(0, Math.max(row.x + tile.x + tile.width - strip.width, Math.min(strip.contentX, row.x + tile.x)))
    }

    implicitHeight: 100

    OwnPhotos {
        id: photos
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: photos.isLoading
    }
    Flickable {
        id: strip
        anchors { fill: parent; topMargin: -4; bottomMargin: -4 }       // room for the keyboard's ring
        visible: !photos.isLoading
        contentWidth: Math.max(width, row.width)
        interactive: contentWidth > width
        flickableDirection: Flickable.HorizontalFlick
        boundsBehavior: Flickable.StopAtBounds
        clip: interactive

        SidewaysWheel {
            strip: strip
            enabled: strip.interactive
        }
        Row {
            id: row
            x: Math.round((strip.contentWidth - width) / 2)
            y: 4
            spacing: 8

            Repeater {
                id: tiles
                model: photos.rows

                Pressable {
                    id: tile

                    required property ownPhoto record
                    required property int index

                    objectName: "ownPhoto" + index
                    width: 80
                    height: 100
                    radius: 12
                    Accessible.role: Accessible.ButtonMenu
                    Accessible.name: Texts.ownPhotos
                    onActiveFocusChanged: if (activeFocus) section.reveal(tile)
                    onClicked: {
                        menu.photo = record
                        menu.open()
                    }

                    OwnPhotoPicture {
                        z: -1
                        width: tile.width
                        height: tile.height
                        url: tile.record.url
                        cacheKey: tile.record.cacheKey
                    }
                    Rectangle {
                        x: 4
                        y: 4
                        width: 20
                        height: 18
                        visible: tile.record.isMain
                        radius: 8
                        color: Theme.accentColor

                        Label {
                            anchors.centerIn: parent
                            text: "★"
                            color: Theme.onAccentColor
                            font.pixelSize: 11
                        }
                    }
                }
            }
            Pressable {
                id: add
                objectName: "addPhoto"
                width: 80
                height: 100
                visible: tiles.count < photos.limit
                radius: 12
                hasVeil: !photos.isUploading
                Accessible.role: Accessible.Button
                Accessible.name: Texts.addOwnPhoto
                onActiveFocusChanged: if (activeFocus) section.reveal(add)
                onClicked: photos.add()

                Rectangle {
                    z: -1
                    anchors.fill: parent
                    radius: add.radius
                    color: Theme.cardColor
                    border { width: 1; color: Qt.alpha(Theme.textSecondaryColor, 0.2) }
                }
                HoneycombLoader {
                    objectName: "photoUpload"
                    anchors.centerIn: parent
                    visible: photos.isUploading
                }
                Column {
                    anchors.centerIn: parent
                    visible: !photos.isUploading
                    spacing: 4

                    Icon {
                        anchors.horizontalCenter: parent.horizontalCenter
                        name: "add_a_photo"
                        color: Theme.textSecondaryColor
                    }
                    Label {
                        objectName: "photoCount"
                        anchors.horizontalCenter: parent.horizontalCenter
                        text: tiles.count + "/" + photos.limit
                        color: Theme.textSecondaryColor
                        font.pixelSize: 12
                    }
                }
            }
        }
    }
    PopupLoader {
        id: menu

        property ownPhoto photo

        sourceComponent: OwnPhotoMenu {
            photo: menu.photo
            onMainWanted: photos.setMain(photo.id)
            onRemovalWanted: photos.remove(photo.id)
        }
    }
}
