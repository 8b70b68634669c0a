import QtQuick
import Kolta.Ui
import Kolta.Screens

// A chat in the list: who, what was last said, and what is new.
ChatRowItem {
    id: row

    readonly property real textLeft: 80
    readonly property real textRight: width - 14
    readonly property color faintColor: Qt.alpha(Theme.textSecondaryColor, 0.4)
    signal clicked()
    signal menuWanted(real x, real y)

    implicitHeight: 78
    Accessible.role: Accessible.ListItem
    Accessible.name: chat.title

    Rectangle {                             // hides what it passes
        anchors.fill: parent
        visible: row.isRising
        color: Theme.sidebarColor
    }
    Rectangle {
        id: box
        anchors { fill: parent; leftMargin: 4; rightMargin: 4; topMargin: 1; bottomMargin: 1 }
        radius: 10
        color: row.isSelected ? Theme.selectedColor : row.chat.isPinned ? Theme.pinnedColor : "transparent"
        border { width: row.isCurrent && KeyboardFocus.isShown ? 2 : 0; color: Theme.accentColor }
    }
    Rectangle {
        anchors.fill: box
        radius: 10
        visible: area.containsMouse
        color: Theme.hoverColor
    }
    MouseArea {
        id: area
        anchors.fill: box
        hoverEnabled: true
        acceptedButtons: Qt.LeftButton | Qt.RightButton
        onClicked: event => {
            if (event.button === Qt.RightButton)
                row.menuWanted(event.x + x, event.y + y)
            else
                row.clicked()
        }
    }
    ChatAvatar {
        x: 14
        y: 12
        chat: row.chat
        isSelected: row.isSelected
        isHovered: area.containsMouse
        letterSize: 19
        iconSize: 26
    }

    Item {
        id: lines
        x: row.textLeft
        anchors.verticalCenter: parent.verticalCenter
        width: row.textRight - x
        height: title.height + 4 + secondLine.height

        // First line
        Loader {
            id: balloon
            y: (title.height - 18) / 2
            active: row.chat.hasBirthday
            sourceComponent: BirthdayBalloon {}
        }
        RichText {
            id: title
            x: balloon.active ? 22 : 0
            width: Math.min(implicitWidth, sent.x - 8 - x - marks.width)
            text: row.chat.title
            color: Theme.foregroundColor
            font { pixelSize: 17; weight: 600 }
            maximumLineCount: 1
        }
        Row {
            id: marks
            x: title.x + title.width
            anchors.verticalCenter: title.verticalCenter
            LiveEmojiStatus {
                anchors.verticalCenter: parent.verticalCenter
                person: row.chat.partner
                color: Theme.foregroundColor
            }
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                visible: row.chat.isMuted
                width: 18
                leftPadding: 4
                name: "notifications_off"
                size: 14
                color: Theme.textSecondaryColor
            }
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                visible: name !== ""
                width: 16
                leftPadding: 4
                name: row.chat.lockIcon
                size: 12
                color: row.faintColor
            }
            GameJoystick {
                anchors.verticalCenter: parent.verticalCenter
                chatId: row.chatId
            }
        }
        Icon {
            id: sent
            anchors { right: time.left; rightMargin: 3; verticalCenter: title.verticalCenter }
            width: name === "" ? 0 : 14
            name: row.chat.statusIcon
            size: 14
            color: row.chat.isRead ? Theme.accentColor : row.chat.isFailed ? Theme.dangerColor : Theme.textSecondaryColor
        }
        Label {
            id: time
            anchors.right: parent.right
            y: Math.round(title.baselineOffset) - Math.round(baselineOffset)        // as letters are drawn: on whole pixels
            text: row.chat.time
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }

        // Second line
        Item {
            id: secondLine
            anchors { top: title.bottom; topMargin: 4; left: parent.left; right: parent.right }
            height: Math.max(preview.height, media.visible ? media.height : 0)

            MediaMark {
                id: media
                anchors.verticalCenter: parent.verticalCenter
                chat: row.chat
            }
            Icon {
                id: lockedMark
                anchors.verticalCenter: parent.verticalCenter
                visible: row.chat.isLocked
                name: "lock"
                size: 14
                color: row.faintColor
            }
            RichText {
                id: preview
                x: row.chat.isLocked ? 18 : media.implicitWidth
                width: (news.width > 0 ? news.x - 8 : parent.width) - x
                runs: row.chat.preview
                yieldable: true
                color: row.chat.isLocked ? row.faintColor
                     : row.chat.unreadCount > 0 ? Theme.foregroundColor : Theme.textSecondaryColor
                font.pixelSize: 15
                maximumLineCount: 2
            }
            Row {
                id: news
                anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                spacing: 6
                Icon {
                    visible: row.chat.isPinned && !row.chat.hasUnseenReactions && row.chat.unreadCount === 0
                    name: "push_pin"
                    size: 14
                    color: Qt.alpha(Theme.textSecondaryColor, 0.55)
                    rotation: 34.4
                    renderType: Text.QtRendering        // the system draws upright letters only
                }
                Icon {
                    anchors.verticalCenter: parent.verticalCenter
                    visible: row.chat.hasUnseenReactions
                    name: "favorite"
                    size: 16
                    color: Theme.secondaryColor
                }
                UnreadCount {
                    anchors.verticalCenter: parent.verticalCenter
                    chat: row.chat
                }
            }
        }
    }
    Divider {
        anchors { top: parent.bottom; left: parent.left; right: parent.right; leftMargin: 12; rightMargin: 12 }
        visible: !row.isLast
        color: Qt.alpha(Theme.textSecondaryColor, 0.3)
    }
}
