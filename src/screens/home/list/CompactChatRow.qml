import QtQuick
import Kolta.Ui
import Kolta.Screens

// A chat in the collapsed sidebar: its picture alone.
ChatRowItem {
    id: row

    readonly property bool isHovered: area.containsMouse
    signal clicked()
    signal menuWanted(real x, real y)

    implicitHeight: 62
    Accessible.role: Accessible.ListItem
    Accessible.name: chat.title

    Rectangle {
        anchors { fill: parent; leftMargin: 4; rightMargin: 4; topMargin: 1; bottomMargin: 1 }
        radius: 10
        color: row.isSelected ? Theme.selectedColor : row.isHovered ? Theme.hoverColor : "transparent"
        border { width: row.isCurrent && KeyboardFocus.isShown ? 2 : 0; color: Theme.accentColor }
    }
    MouseArea {
        id: area
        anchors.fill: parent
        hoverEnabled: true
        acceptedButtons: Qt.LeftButton | Qt.RightButton
        onClicked: event => {
            if (event.button === Qt.RightButton)
                row.menuWanted(event.x, event.y)
            else
                row.clicked()
        }
    }
    ChatAvatar {
        anchors.centerIn: parent
        chat: row.chat
        isSelected: row.isSelected
        isHovered: row.isHovered && !row.isSelected
        letterSize: 16
        iconSize: 22
        badgeSize: 14
        badgeReach: 1
        signSize: 8

        Rectangle {
            anchors { fill: count; margins: -1.5 }
            visible: count.visible
            radius: 9.5
            color: Theme.surfaceColor
        }
        UnreadCount {
            id: count
            anchors { right: parent.right; top: parent.top; margins: -4 }
            chat: row.chat
            textSize: 9
            radius: 8
        }
    }
    Tip {
        text: row.chat.title
        isBeside: true
    }
    Divider {
        anchors { top: parent.bottom; left: parent.left; right: parent.right; leftMargin: 12; rightMargin: 12 }
        visible: !row.isLast
        color: Qt.alpha(Theme.textSecondaryColor, 0.3)
    }
}
