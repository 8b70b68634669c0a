import QtQuick
import Kolta.Ui
import Kolta.Screens

// A post's bubble, and the reactions below it.
FocusScope {
    id: row

    required property shownPost post
    required property var reactions
    property real sideMargin
    property real widest                    // of the bubble
    readonly property var media: post.media
    readonly property bool hasMedia: media.length > 0
    signal reactionsWanted(Item bubble)
    signal menuWanted(Item bubble)
    signal reacted(string emoji)

    objectName: "post" + post.id
    width: ListView.view.width
    height: bubble.height + (chips.height > 0 ? chips.height + 2 : 0) + 4

    Pressable {
        id: bubble
        objectName: "postBubble" + row.post.id
        x: row.sideMargin
        width: row.hasMedia ? row.widest : Math.max(words.width, meta.width) + 24
        height: meta.y + meta.height + 6
        focus: true
        radius: 18
        hasVeil: false
        activeFocusOnTab: false             // the list is one stop, with arrows inside
        acceptedButtons: Qt.LeftButton | Qt.RightButton
        Accessible.role: Accessible.ListItem
        Accessible.name: row.post.text
        Keys.onMenuPressed: row.menuWanted(bubble)
        onClicked: row.reactionsWanted(bubble)
        onRightClicked: row.menuWanted(bubble)
        canBeHeld: true
        onHeld: row.menuWanted(bubble)

        RoundedBox {
            z: -1
            anchors.fill: parent
            radius: 18
            bottomLeftRadius: 4
            color: Theme.bubbleReceivedColor
        }
        Loader {
            id: pictures
            width: parent.width
            active: row.hasMedia
            sourceComponent: PostMedia {
                media: row.media
                takesKeyboard: row.activeFocus
                onHeld: row.menuWanted(bubble)
            }
        }
        RichText {
            id: words
            x: 12
            y: pictures.height + 8
            visible: text !== ""
            maximumWidth: row.widest - 24
            text: row.post.text
            color: Theme.foregroundColor
            font.pixelSize: 16
            lineHeight: 1.35
        }
        Row {
            id: meta

            readonly property color color: Qt.alpha(Theme.textSecondaryColor, 0.4)

            anchors { right: parent.right; rightMargin: 12 }
            y: words.text !== "" ? words.y + words.height + 4 : pictures.height + (row.hasMedia ? 4 : 8)
            height: 14
            spacing: 2

            Icon {
                y: 1
                visible: views.text !== ""
                name: "visibility"
                size: 12
                color: meta.color
            }
            Label {
                id: views
                visible: text !== ""
                rightPadding: 4
                text: row.post.views
                color: meta.color
                font.pixelSize: 11
            }
            Label {
                text: row.post.time
                color: meta.color
                font.pixelSize: 11
            }
        }
    }
    Flow {
        id: chips
        x: bubble.x + 4
        y: bubble.height + 2
        width: row.widest - 4

        Repeater {
            id: all

            property string pressed             // the emoji whose chip had the keyboard last
            property bool isBeingRenewed: false // the chips are, and one of them had the keyboard

            function endRenewal() { isBeingRenewed = false }

            model: row.reactions.length
            onItemRemoved: (index, chip) => {
                if (!chip.hasKeyboard)
                    return
                bubble.forceActiveFocus()
                isBeingRenewed = true
                Qt.callLater(endRenewal)
            }
            onItemAdded: (index, chip) => { if (isBeingRenewed && chip.reaction.emoji === pressed) chip.takeKeyboard() }

            PostReactionChip {
                reactions: row.reactions
                takesKeyboard: row.activeFocus
                onClicked: {
                    all.pressed = hasKeyboard ? reaction.emoji : ""
                    row.reacted(reaction.emoji)
                }
            }
        }
    }
}
