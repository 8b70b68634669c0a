import QtQuick
import Kolta.Ui

// Somebody in a list: picture, name, a second line, and at the end what can be done or known.
Pressable {
    id: row

    property alias avatar: picture                  // for what an AvatarCircle offers beyond these
    property alias avatarUrl: picture.url
    property alias avatarIcon: picture.icon         // of what is no person
    property alias avatarSize: picture.size
    property string name
    property alias nameColor: title.color
    property alias nameFont: title.font
    property alias subtitle: line.text
    property alias subtitleColor: line.color
    property alias onAvatar: picture.data           // such as a PresenceDot
    property alias below: lines.data                // such as a ZidLabel, in place of a subtitle
    default property alias trailing: end.data
    property real sidePadding: 16
    property bool hasDivider: false                 // above it, from the name on
    property bool isPressable: true                 // else only what stands at its end

    implicitWidth: 300
    implicitHeight: Math.max(picture.height, lines.height) + 16
    activeFocusOnTab: isPressable
    hasVeil: isPressable
    hasFocusRing: false
    Accessible.role: Accessible.ListItem
    Accessible.name: name
    Accessible.description: subtitle

    Divider {
        anchors { left: lines.left; right: parent.right }
        visible: row.hasDivider
    }
    AvatarCircle {
        id: picture
        x: row.sidePadding
        anchors.verticalCenter: parent.verticalCenter
        size: 40
        radius: size / 2
        name: row.name
    }
    Column {
        id: lines
        anchors { left: picture.right; leftMargin: 12; verticalCenter: parent.verticalCenter }
        width: end.x - x - (end.width > 0 ? 8 : 0)
        spacing: 2

        RichText {
            id: title
            width: parent.width
            text: row.name
            color: Theme.foregroundColor
            font { pixelSize: 15; weight: 500 }
            maximumLineCount: 1
        }
        Label {
            id: line
            width: parent.width
            visible: text !== ""
            color: Theme.textSecondaryColor
            font.pixelSize: 12
        }
    }
    Row {
        id: end
        anchors { right: parent.right; rightMargin: row.sidePadding; verticalCenter: parent.verticalCenter }
        spacing: 8
    }
}
