import QtQuick
import Kolta.Ui
import Kolta.Screens

// A chat's picture, and at its corner what is to be known of the other person.
Item {
    id: avatar

    required property ShownChat chat
    property bool isSelected: false
    property bool isHovered: false
    readonly property color markColor: isSelected || (chat.isPinned && !Theme.dark) ? Theme.selectedColor : "transparent"
    readonly property color veilColor: isHovered ? Theme.hoverColor : "transparent"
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
        url: avatar.chat.avatarUrl
        name: avatar.chat.title
        icon: avatar.chat.isGroup && avatar.chat.avatarUrl === "" ? "group" : ""
        opacity: avatar.chat.isDeleted ? 0.5 : 1
        color: Qt.tint(Qt.tint(Theme.cardColor, avatar.markColor), avatar.veilColor)       // as strong on a marked row as on the sidebar
    }
    Rectangle {
        anchors { right: parent.right; bottom: parent.bottom; margins: -avatar.badgeReach }
        visible: avatar.chat.isBlocked || avatar.chat.isDeleted
        width: avatar.badgeSize
        height: avatar.badgeSize
        radius: width / 2
        color: avatar.chat.isDeleted ? Theme.textSecondaryColor : Theme.dangerColor
        border { width: 1.5; color: Theme.surfaceColor }

        Label {
            anchors.centerIn: parent
            text: avatar.chat.isDeleted ? "✕" : "!"
            color: "white"
            font { pixelSize: avatar.signSize; weight: 700 }
        }
    }
    PresenceDot {
        anchors { right: parent.right; bottom: parent.bottom; margins: -avatar.badgeReach }
        visible: avatar.chat.isOnline
        ringColor: avatar.isSelected ? Qt.tint(Theme.sidebarColor, Theme.selectedColor) : Theme.surfaceColor
        dotColor: avatar.chat.isSmart ? Theme.smartColor : Theme.accentColor
        platform: avatar.chat.device
    }
}
