import QtQuick
import Kolta.Ui
import Kolta.Screens

// The chat with oneself, above all others.
Pressable {
    id: row

    required property Home home
    readonly property ShownChat chat: home.chats.selfChat
    readonly property bool isCompact: home.sidebar.isCollapsed
    readonly property bool hasPreview: chat.time !== ""

    implicitHeight: isCompact ? 62 : 58
    radius: 10
    hasVeil: !home.openChat.isSelfChat
    Accessible.role: Accessible.ListItem
    Accessible.name: chat.title
    onClicked: home.openChat.selectSelfChat()

    Rectangle {
        anchors.fill: parent
        radius: row.radius
        visible: row.home.openChat.isSelfChat
        color: Theme.selectedColor
    }
    Rectangle {
        id: circle
        x: row.isCompact ? (row.width - width) / 2 : 10
        anchors.verticalCenter: parent.verticalCenter
        width: row.isCompact ? 54 : 42
        height: width
        radius: width / 2
        color: Qt.tint(Theme.cardColor, row.home.openChat.isSelfChat ? Theme.selectedColor
                                      : row.isHovered ? Theme.hoverColor : "transparent")

        Icon {
            anchors.centerIn: parent
            name: "bookmark"
            size: row.isCompact ? 26 : 20
            color: Theme.textSecondaryColor
        }
    }
    Column {
        x: 76
        anchors.verticalCenter: parent.verticalCenter
        width: row.width - x - 10
        visible: !row.isCompact
        spacing: 2

        Label {
            width: parent.width
            text: row.chat.title
            font { pixelSize: 15; weight: 600 }
        }
        Item {
            width: parent.width
            height: preview.height
            visible: row.hasPreview

            MediaMark {
                id: media
                anchors.verticalCenter: parent.verticalCenter
                chat: row.chat
            }
            RichText {
                id: preview
                x: media.implicitWidth
                width: parent.width - x
                runs: row.chat.preview
                yieldable: true
                color: Theme.textSecondaryColor
                font.pixelSize: 13
                maximumLineCount: 1
            }
        }
    }
    Tip {
        text: row.isCompact ? row.chat.title : ""
        isBeside: true
    }
}
