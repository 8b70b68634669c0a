import QtQuick
import Kolta.Ui
import Kolta.Screens

// The installed sticker packs; beside them all ordinary emoji, and the effects of a text.
FocusScope {
    id: choice

    property bool hasEffects: true
    property string page: ""                // "emoji" or "effects" in place of the stickers
    signal stickerChosen(var sticker)
    signal emojiChosen(string emoji)
    signal effectChosen(string effect)

    function openStore() { Navigator.showPopup("StickerStore", { packs: shelf }) }
    function toggle(page) { choice.page = choice.page === page ? "" : page }

    StickerShelf {
        id: shelf
        onChosen: sticker => choice.stickerChosen(sticker)
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: shelf.isLoading
        strokeWidth: 2
    }
    Pressable {
        objectName: "addStickersButton"
        anchors.centerIn: parent
        width: 200
        height: 100
        radius: 16
        visible: !shelf.isLoading && shelf.packCount === 0
        Accessible.role: Accessible.Button
        Accessible.name: Texts.addStickers
        onClicked: choice.openStore()

        Column {
            anchors.centerIn: parent
            spacing: 8

            Icon {
                anchors.horizontalCenter: parent.horizontalCenter
                name: "add_circle_outline"
                size: 36
                color: Theme.textSecondaryColor
            }
            Label {
                text: Texts.addStickers
                color: Theme.textSecondaryColor
                font.pixelSize: 14
            }
        }
    }
    Item {
        anchors.fill: parent
        visible: !shelf.isLoading && shelf.packCount > 0

        PanelStrip {
            id: strip
            width: parent.width
            height: 52
            inset: 6
            spacing: 4

            PanelTab {
                objectName: "storeTab"
                icon: "add"
                label: Texts.addStickers
                onClicked: choice.openStore()
            }
            PanelTab {
                objectName: "emojiTab"
                isChosen: choice.page === "emoji"
                label: Texts.emojiPanel
                onClicked: choice.toggle("emoji")

                AppleEmoji {
                    anchors.centerIn: parent
                    width: 24
                    height: 24
                    emoji: "😊"
                }
            }
            PanelTab {
                objectName: "effectsTab"
                visible: choice.hasEffects
                icon: "auto_awesome"
                isChosen: choice.page === "effects"
                label: Texts.textEffects
                onClicked: choice.toggle("effects")
            }
            Repeater {
                model: shelf.packs

                PackTile {
                    pack: model.record
                    isChosen: choice.page === "" && pack.id === shelf.openPack
                    onClicked: {
                        choice.page = ""
                        shelf.open(pack.id)
                    }
                }
            }
        }
        Divider {
            anchors.top: strip.bottom
            width: parent.width
        }
        Loader {
            anchors { left: parent.left; right: parent.right; top: strip.bottom; topMargin: 1; bottom: parent.bottom }
            focus: true
            sourceComponent: choice.page === "emoji" ? emoji : choice.page === "effects" ? effects : stickers
        }
    }
    Component {
        id: stickers
        StickerGrid {
            focus: true
            packs: shelf
        }
    }
    Component {
        id: emoji
        FocusScope {
            focus: true

            EmojiPicker {
                anchors { fill: parent; bottomMargin: 46 }          // above the switch
                focus: true
                color: "transparent"
                onPicked: emoji => choice.emojiChosen(emoji)
            }
        }
    }
    Component {
        id: effects
        TextEffectGrid {
            onChosen: effect => choice.effectChosen(effect)
        }
    }
}
