import QtQuick
import Kolta.Ui

// A chat's picture, and at its corner what is to be known of the other person.
Item {
    id: avatar

    property var look                       // of the chat
    property bool isSelected: false
    property real size: 54
    property alias letterSize: picture.letterSize
    property alias iconSize: picture.iconSize
    property real badgeSize: 16
    property real badgeReach: 2             // beyond the circle
    property real signSize: 9

    width: size
    height: size

    AvatarCircle {
        id: picture
        size: avatar.size
        radius: avatar.size / 2
        url: avatar.look.avatarUrl
        name: avatar.look.title
        icon: avatar.look.isGroup ? "group" : ""
        opacity: avatar.look.isDeleted ? 0.5 : 1
        // As strong on the plate of a marked row as on the sidebar
        color: avatar.isSelected || (avatar.look.isPinned && !Theme.dark) ? Qt.tint(Theme.cardColor, Theme.selectedColor) : Theme.cardColor
    }
    Rectangle {
        anchors { right: parent.right; bottom: parent.bottom; margins: -avatar.badgeReach }
        visible: avatar.look.isBlocked || avatar.look.isDeleted
        width: avatar.badgeSize
        height: avatar.badgeSize
        radius: width / 2
        color: avatar.look.isDeleted ? Theme.textSecondaryColor : Theme.dangerColor
        border { width: 1.5; color: Theme.surfaceColor }

        Text {
            anchors.centerIn: parent
            text: avatar.look.isDeleted ? "✕" : "!"
            color: "white"
            font { pixelSize: avatar.signSize; weight: 700 }
        }
    }
    PresenceDot {
        anchors { right: parent.right; bottom: parent.bottom; margins: -avatar.badgeReach }
        visible: avatar.look.isOnline
        ringColor: avatar.isSelected ? Theme.selectedColor : Theme.surfaceColor
        dotColor: avatar.look.isSmart ? "#0a84ff" : Theme.accentColor
        platform: avatar.look.device
    }
}
