import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who is signed in.
Item {
    id: header

    required property Home home
    readonly property var me: home.me
    readonly property bool isCompact: home.sidebar.isCollapsed

    implicitHeight: me.isKnown || isCompact ? 56 : 40

    Icon {
        anchors.centerIn: parent
        visible: header.isCompact
        name: "chat_bubble_outline"
        color: Theme.textSecondaryColor
    }
    Row {
        anchors { fill: parent; leftMargin: 14; rightMargin: 4 }
        visible: !header.isCompact && header.me.isKnown

        AvatarCircle {
            id: avatar
            anchors.verticalCenter: parent.verticalCenter
            size: 36
            radius: 18
            url: header.me.avatarUrl
            name: header.me.name
        }
        Pressable {
            objectName: "ownName"
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - avatar.width - (hidden.visible ? hidden.width : 0) - channels.width - (lock.visible ? lock.width : 0)
            height: 44
            radius: 8
            hasVeil: false
            cursorShape: header.me.handle === "" ? Qt.ArrowCursor : Qt.PointingHandCursor
            onClicked: {
                const link = header.me.copyLink()
                if (link !== "")
                    AppToast.show(link)
            }
            onHeld: header.home.toggleHiddenChats()

            Column {
                anchors { left: parent.left; right: parent.right; leftMargin: 10; rightMargin: 6; verticalCenter: parent.verticalCenter }
                spacing: 1
                Item {
                    width: parent.width
                    height: name.height

                    Label {
                        id: name
                        width: Math.min(implicitWidth, parent.width - status.width - 2)
                        text: header.me.name
                        font { pixelSize: 14; weight: 600 }
                    }
                    EmojiStatusButton {
                        id: status
                        objectName: "ownStatusButton"
                        x: name.width + 2
                        anchors.verticalCenter: parent.verticalCenter
                        status: header.me.emojiStatus
                        size: 18
                    }
                }
                Label {
                    width: parent.width
                    visible: text !== ""
                    text: header.me.handle
                    color: Theme.textSecondaryColor
                    font.pixelSize: 11
                }
            }
        }
        Item {
            id: hidden

            readonly property bool isHovered: pointer.hovered

            anchors.verticalCenter: parent.verticalCenter
            width: 28
            height: 28
            visible: header.me.isHiddenFromSearch

            Icon {
                anchors.centerIn: parent
                name: "visibility_off"
                size: 16
                color: Theme.textSecondaryColor
            }
            HoverHandler {
                id: pointer
            }
            Tip {
                text: Texts.hiddenFromSearch
            }
        }
        IconButton {
            id: channels
            objectName: "channelsButton"
            anchors.verticalCenter: parent.verticalCenter
            width: 40
            height: 48
            icon: "campaign"
            iconSize: 21
            label: Texts.foundChannels
            color: Theme.textSecondaryColor
            onClicked: Navigator.showPopup("ChannelsBrowserDialog")
            Tip { text: Texts.foundChannels }
        }
        IconButton {
            id: lock
            objectName: "lockButton"
            anchors.verticalCenter: parent.verticalCenter
            width: 48
            height: 48
            visible: header.home.canLock
            icon: "lock_open"
            iconSize: 20
            color: Theme.textSecondaryColor
            onClicked: header.home.lock()
        }
    }
}
