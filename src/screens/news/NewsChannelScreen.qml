import QtQuick
import Kolta.Ui
import Kolta.Screens

// The posts of a channel, the newest at the bottom. NewsFeed::show() opens it.
Page {
    id: page

    property alias channel: feed.channel
    readonly property real sideMargin: Math.max(0, Math.floor((width - 720) / 2))
    property shownPost post                 // whose emoji or menu are open
    property rect bubbleArea                // of that post, in the window

    function offer(popup, post, bubble) {
        page.post = post
        bubbleArea = bubble.mapToItem(null, 0, 0, bubble.width, bubble.height)
        popup.open()
    }

    component Chip: Pressable {
        default property alias content: line.data

        anchors.horizontalCenter: parent.horizontalCenter
        width: line.width + 28
        radius: height / 2
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: parent.radius
            color: Theme.composerButtonColor
        }
        Row {
            id: line
            anchors.centerIn: parent
            spacing: 8
        }
    }

    objectName: "newsChannelScreen"
    closesOnEscape: true

    NewsFeed {
        id: feed
    }
    Item {
        anchors { fill: parent; topMargin: titleBar.height }

        PostList {
            id: list
            anchors.fill: parent
            focus: true
            feed: feed
            delegate: PostRow {
                sideMargin: page.sideMargin + 14
                widest: Math.floor(Math.min(0.82 * (list.width - 2 * page.sideMargin), list.width - 2 * sideMargin - 50))
                onReactionsWanted: bubble => page.offer(reactionBar, post, bubble)
                onMenuWanted: bubble => page.offer(menu, post, bubble)
                onReacted: emoji => feed.toggleReaction(post.id, emoji)
            }
        }
        HoneycombLoader {
            anchors.centerIn: parent
            visible: feed.isLoading
            size: 24
            strokeWidth: 2
        }
        Label {
            objectName: "noPosts"
            anchors.centerIn: parent
            visible: !feed.isLoading && list.count === 0
            text: Texts.noPosts
            color: Theme.textSecondaryColor
            font.pixelSize: 15
        }
        Rectangle {
            width: parent.width
            height: 80
            gradient: Gradient {
                GradientStop { position: 0; color: page.color }
                GradientStop { position: 1; color: Qt.alpha(page.color, 0) }
            }
        }
        Rectangle {
            anchors.bottom: parent.bottom
            width: parent.width
            height: 76
            gradient: Gradient {
                GradientStop { position: 0; color: Qt.alpha(page.color, 0) }
                GradientStop { position: 1; color: page.color }
            }
        }
        BackButton {
            x: page.sideMargin + 10
            y: 5
            onClicked: Navigator.pop()
        }
        Chip {
            objectName: "channelChip"
            y: 10
            height: 36
            width: title.x + title.width + 18
            Accessible.name: feed.name
            onClicked: feed.openProfile()

            ChannelAvatar {
                size: 28
                iconSize: 16
                url: feed.avatarUrl
            }
            RichText {
                id: title
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(implicitWidth, 200, page.width - 2 * 56 - 64)
                text: feed.name
                color: Theme.foregroundColor
                font { pixelSize: 15; weight: 600 }
                maximumLineCount: 1
            }
        }
        Chip {
            objectName: "notificationChip"
            anchors { bottom: parent.bottom; bottomMargin: 12 }
            height: 40
            Accessible.name: notifies.text
            onClicked: feed.toggleMute()

            Icon {
                name: feed.isMuted ? "notifications_off" : "notifications_none"
                size: 20
                color: notifies.color
            }
            Label {
                id: notifies
                objectName: "notificationState"
                anchors.verticalCenter: parent.verticalCenter
                text: feed.isMuted ? Texts.feedIsSilent : Texts.feedNotifies
                color: feed.isMuted ? Theme.textSecondaryColor : Theme.accentTextColor
                font { pixelSize: 14; weight: 500 }
            }
        }
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
    }
    PopupLoader {
        id: reactionBar
        sourceComponent: PostReactionBar {
            bubbleArea: page.bubbleArea
            onReacted: emoji => feed.toggleReaction(page.post.id, emoji)
            onMoreWanted: menu.open()
        }
    }
    PopupLoader {
        id: menu
        sourceComponent: PostMenu {
            post: page.post
            bubbleArea: page.bubbleArea
            onReacted: emoji => feed.toggleReaction(page.post.id, emoji)
            onCopyWanted: picker.open()
        }
    }
    PopupLoader {
        id: picker
        sourceComponent: CopyToChatPicker {
            onPicked: chatId => feed.copyToChat(page.post, chatId)
        }
    }
}
