import QtQuick
import Kolta.Ui
import Kolta.Screens

StickerItem {
    id: line

    property messageSticker content

    implicitWidth: content.size.width
    implicitHeight: content.size.height

    Loader {
        id: sticker
        objectName: "sticker" + line.row.recordId
        x: line.row.look.isMine ? line.width - width : 0
        width: line.content.size.width
        height: line.content.size.height
        sourceComponent: [hidden, animation, picture, file, missing][line.content.kind]
    }
    Component {
        id: hidden
        Rectangle {
            radius: 16
            color: Qt.alpha(Theme.primaryColor, 0.4)
            border { width: 0.5; color: Theme.primaryColor }

            Icon {
                anchors.centerIn: parent
                name: "block"
                size: 38
            }
            MouseArea {
                anchors.fill: parent
                cursorShape: Qt.PointingHandCursor
                onClicked: line.row.messages.commands.stickers.explainHidden()
            }
        }
    }
    Component {
        id: animation
        AnimatedSticker {
            url: line.content.url
            patience: 20000
            missingText: "🎨"
            brokenText: missingText
            textSize: 48
            loaderSize: 24
            loaderStroke: 2
            loaderStrength: 0.3
            onMissed: reason => console.info("[TgsStickerChat] Error loading TGS " + url + ": " + reason)

            StickerPress {}
        }
    }
    Component {
        id: picture
        StickerPicture {
            url: line.content.url

            Icon {
                anchors.centerIn: parent
                visible: parent.hasFailed
                name: "broken_image"
                size: 38
                color: Qt.alpha(Theme.primaryColor, 0.3)
            }
            StickerPress {}
        }
    }
    Component {
        id: file
        LazyImage {
            url: line.content.url
            localPath: line.content.localPath
            isWhole: true
        }
    }
    Component {
        id: missing
        Item {
            RichText {
                anchors.centerIn: parent
                text: "🎨"
                font.pixelSize: 48
            }
        }
    }
    component StickerPress: MouseArea {
        anchors.fill: parent
        cursorShape: Qt.PointingHandCursor
        onClicked: line.row.messages.commands.stickers.press(line.row.message, sticker)
    }
}
