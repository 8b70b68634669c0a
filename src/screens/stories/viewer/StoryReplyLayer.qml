import QtQuick
import Kolta.Ui
import Kolta.Screens

// Answers somebody's story: the field, the like, and stickers and emoji below them.
Item {
    id: answer

    required property StoryReply reply
    required property Item screen
    property bool isLiked: false
    property real headHeight: 0             // the field stays below it
    property Item author                    // the picture to which an answer flies
    readonly property bool hasPanel: reply.mode === StoryReply.Panel
    signal ended()                          // the keys are the viewer's again

    Connections {
        target: answer.reply
        function onModeChanged() {
            if (answer.reply.mode === StoryReply.Typing)
                field.enter()
            else if (answer.reply.mode === StoryReply.Panel)
                panel.forceActiveFocus()
            else if (field.isEntered || panel.focus)
                answer.ended()
        }
        function onSent(label) {
            if (answer.reply.hasText && answer.author.visible)
                flight.createObject(answer, { text: label, from: answer.middleOf(send), to: answer.middleOf(answer.author) })
        }
    }

    function middleOf(item) { return item.mapToItem(answer, item.width / 2, item.height / 2) }

    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: answer.reply.mode === StoryReply.Idle ? 0 : 0.45
        Behavior on opacity { NumberAnimation { duration: Motion.ms(220) } }
    }
    StoryReplyField {
        id: field
        anchors { left: parent.left; leftMargin: 12; right: buttons.left; rightMargin: 8; bottom: buttons.bottom }
        reply: answer.reply
        screen: answer.screen
        room: buttons.y + buttons.height - answer.headHeight
    }
    Item {
        id: buttons

        property real sendShown: answer.reply.hasText ? 1 : 0

        anchors { right: parent.right; rightMargin: 12; bottom: panel.top; bottomMargin: 8 }
        width: 46
        height: 46
        Behavior on sendShown { NumberAnimation { duration: Motion.ms(180) } }

        StoryCircleButton {
            objectName: "likeStory"
            width: 46
            circleSize: 46
            visible: opacity > 0
            enabled: !answer.reply.hasText
            opacity: 1 - buttons.sendShown
            scale: opacity
            ground: field.color
            icon: answer.isLiked ? "favorite" : "favorite_border"
            iconSize: 24
            color: answer.isLiked ? Theme.likedStoryColor : "white"
            label: answer.isLiked ? Texts.unlikeStory : Texts.likeStory
            onClicked: answer.reply.toggleLike()
        }
        ComposerButton {
            id: send
            objectName: "sendStoryReply"
            visible: opacity > 0
            enabled: answer.reply.hasText
            opacity: buttons.sendShown
            scale: opacity
            isPrimary: true
            icon: "send"
            label: Texts.sendStoryReply
            onTapped: answer.reply.send()
        }
    }
    Loader {
        id: panel
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: answer.hasPanel ? 300 : 0
        active: answer.hasPanel
        sourceComponent: StickerPanel {
            objectName: "storyReplyPanel"
            focus: true
            hasEffects: false
            onStickerChosen: sticker => answer.reply.sendSticker(sticker)
            onEmojiChosen: emoji => answer.reply.addEmoji(emoji)
            onCustomEmojiChosen: emoji => answer.reply.addCustomEmoji(emoji)

            Rectangle {
                anchors.fill: parent
                z: -1
                color: Theme.surfaceColor

                PointerShield { anchors.fill: parent }
            }
        }
    }
    Component {
        id: flight
        StoryReplyFlight {}
    }
}
