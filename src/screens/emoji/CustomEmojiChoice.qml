import QtQuick
import Kolta.Ui
import Kolta.Screens

// The service's packs of custom emoji, and those used last.
FocusScope {
    id: choice

    signal chosen(var emoji)

    CustomEmojiShelf {
        id: shelf
        Component.onCompleted: load()
    }
    HoneycombLoader {
        objectName: "customEmojiLoader"
        anchors.centerIn: parent
        visible: !shelf.isLoaded || shelf.previews.length > 0 && !shelf.hasEmoji
        isResting: !Attendance.isHere
        strokeWidth: 2
    }
    Label {
        objectName: "noPacksForText"
        anchors.centerIn: parent
        visible: shelf.isLoaded && shelf.previews.length === 0
        text: Texts.noPacksForText
        color: Theme.textSecondaryColor
        font.pixelSize: 14
    }
    Item {
        anchors.fill: parent
        visible: shelf.previews.length > 0

        PanelStrip {
            id: strip
            width: parent.width
            height: 48
            inset: 4
            spacing: 4

            PanelTab {
                objectName: "recentTab"
                size: 40
                visible: shelf.hasRecent
                icon: "access_time"
                isChosen: shelf.openPack < 0
                label: Texts.recentEmojis
                onClicked: shelf.openPack = -1
            }
            Repeater {
                model: shelf.previews

                PanelTab {
                    objectName: "emojiPack" + index
                    size: 40
                    icon: modelData === "" ? "insert_emoticon" : ""
                    isChosen: index === shelf.openPack
                    onClicked: shelf.openPack = index

                    CachedImage {
                        anchors { fill: parent; margins: 6 }
                        url: modelData
                        kind: "sticker"
                        fillMode: Image.PreserveAspectFit
                        sourceSize: Qt.size(28, 28)
                    }
                }
            }
        }
        TileGrid {
            id: grid
            objectName: "customEmojiGrid"
            anchors { left: parent.left; right: parent.right; top: strip.bottom; bottom: parent.bottom }
            focus: true
            topMargin: 2
            leftMargin: 6
            rightMargin: 6
            columns: 8
            model: shelf.emoji
            delegate: Pressable {
                objectName: "customEmoji" + index
                width: grid.side
                height: grid.side
                radius: 10
                Accessible.role: Accessible.Button
                Accessible.name: index + 1
                onClicked: {
                    choice.chosen(modelData)
                    shelf.noteChosen(modelData)
                }

                EmojiStatusIcon {
                    anchors.centerIn: parent
                    size: 34
                    status: modelData
                    yieldable: true
                    color: Theme.foregroundColor
                }
            }
        }
    }
}
