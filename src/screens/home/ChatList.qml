import QtQuick
import Kolta.Ui
import Kolta.Screens

Item {
    id: list

    required property Home home
    readonly property bool isCompact: home.sidebar.isCollapsed

    Flickable {
        id: view
        objectName: "chatList"
        anchors.fill: parent
        contentHeight: rows.implicitHeight
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        ChatRows {
            id: rows
            objectName: "chatRows"
            width: view.width
            height: implicitHeight
            chats: list.home.chats
            selectedId: list.home.openChat.id
            viewTop: view.contentY
            viewHeight: view.height
            rowHeight: list.isCompact ? 62.5 : 78.5
            row: list.isCompact ? compactRow : wholeRow

            property real lastRowHeight: rowHeight
            onRowHeightChanged: {           // the same chats stay in sight
                view.contentY *= rowHeight / lastRowHeight
                lastRowHeight = rowHeight
            }
        }
        ScrollBar {
            target: view
        }
    }
    Component {
        id: wholeRow
        ChatRow {
            objectName: "chat" + chatId
            onClicked: list.home.openChat.select(chatId)
            MessageDrop { onDropped: drop => forwarding.ask(drop.source.messageId, parent) }
        }
    }
    Component {
        id: compactRow
        CompactChatRow {
            objectName: "chat" + chatId
            onClicked: list.home.openChat.select(chatId)
            MessageDrop { onDropped: drop => forwarding.ask(drop.source.messageId, parent) }
        }
    }
    ConfirmDialog {
        id: forwarding

        property var messageId
        property var chatId

        function ask(messageId, row) {
            forwarding.messageId = messageId
            chatId = row.chatId
            message = Texts.forwardMessageTo.arg(list.home.nameOf(row.chatId))
            open()
        }

        title: Texts.forward
        confirmText: Texts.forward
        onAccepted: list.home.forward(messageId, chatId)
    }
    HoneycombLoader {
        objectName: "chatsLoading"
        anchors.centerIn: parent
        visible: list.home.chats.isLoading && list.home.chats.count === 0
        size: 24
        strokeWidth: 3
    }
    Label {
        objectName: "noChats"
        anchors.centerIn: parent
        visible: list.home.chats.isEmpty
        text: Texts.noChats
        color: Theme.textSecondaryColor
        font.pixelSize: 14
    }
}
