import QtQuick
import Kolta.Ui
import Kolta.Screens

// What the rows of people, channels and messages that were found have in common.
Pressable {
    id: row

    property foundRow found
    property bool isMarked: false           // by the keyboard
    property bool isCompact: false          // the picture alone
    property real avatarSize: 42
    property string avatarIcon
    property color avatarColor: Theme.cardColor
    property color avatarIconColor: Theme.textSecondaryColor
    default property alias lines: column.data
    property alias trailing: end.data

    implicitHeight: isCompact ? 62 : Math.max(avatarSize, column.height) + 14
    radius: 10
    veilMargin: 4                           // as the rows of chats
    activeFocusOnTab: false
    Accessible.role: Accessible.ListItem
    Accessible.name: found.title

    Rectangle {
        anchors { fill: parent; leftMargin: 4; rightMargin: 4 }
        radius: 10
        visible: row.isMarked && KeyboardFocus.isShown
        color: "transparent"
        border { width: 2; color: Theme.accentColor }
    }
    AvatarCircle {
        id: picture
        x: row.isCompact ? (row.width - width) / 2 : 14
        anchors.verticalCenter: parent.verticalCenter
        size: row.isCompact ? 54 : row.avatarSize
        radius: size / 2
        color: row.avatarColor
        url: row.found.avatarUrl
        name: row.found.title
        icon: hasPicture ? "" : row.avatarIcon
        iconColor: row.avatarIconColor
    }
    Column {
        id: column
        anchors { left: picture.right; leftMargin: 12; right: end.left; rightMargin: end.width > 0 ? 8 : 0; verticalCenter: parent.verticalCenter }
        visible: !row.isCompact
        spacing: 3
    }
    Row {
        id: end
        anchors { right: parent.right; rightMargin: 14; verticalCenter: parent.verticalCenter }
        visible: !row.isCompact
    }
    Tip {
        text: row.isCompact ? row.found.title : ""
        isBeside: true
    }
}
