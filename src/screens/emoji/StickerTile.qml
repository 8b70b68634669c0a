import QtQuick
import Kolta.Ui
import Kolta.Screens

// One sticker among others, to be chosen.
Pressable {
    id: tile

    required property stickerLook look
    property color ground: Theme.surfaceColor           // on which the tiles lie

    radius: 8
    Accessible.role: Accessible.Button
    Accessible.name: look.emoji

    Loader {
        anchors.fill: parent
        sourceComponent: [picture, animation, emoji][tile.look.kind]
    }
    Loader {
        anchors { right: parent.right; rightMargin: 2; top: parent.top; topMargin: 2 }
        active: tile.look.isPremium
        sourceComponent: PremiumBadge { ground: tile.ground }
    }
    Component {
        id: picture
        StickerPicture {
            url: tile.look.url
            fadeTime: 80

            RichText {
                anchors.centerIn: parent
                text: parent.hasFailed ? tile.look.emoji : ""
                font.pixelSize: 28
            }
        }
    }
    Component {
        id: animation
        AnimatedSticker {
            url: tile.look.url
            patience: 10000
            brokenText: tile.look.emoji
            loaderSize: 20
            loaderStroke: 1.5
            loaderStrength: 0.2
            onMissed: reason => console.info("[TgsSticker] Error loading " + url + ": " + reason)
        }
    }
    Component {
        id: emoji
        Item {
            RichText {
                anchors.centerIn: parent
                text: tile.look.emoji
                font.pixelSize: 32
            }
        }
    }
}
