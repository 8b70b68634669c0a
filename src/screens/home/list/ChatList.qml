import QtQuick
import Kolta.Ui
import Kolta.Screens

Item {
    id: list

    required property Home home
    readonly property bool isCompact: home.sidebar.isCollapsed
    readonly property alias menu: chatMenu
    readonly property alias forwarding: forwarding
    property var chatLeft: 0                // where the keyboard was before something came to lie over the list

    function show(top) {
        const fading = 40                   // at the lower end
        view.contentY = Math.max(top + rows.rowHeight + fading - view.height, Math.min(view.contentY, top - 4))
    }

    activeFocusOnTab: home.chats.count > 0
    Accessible.role: Accessible.List
    onActiveFocusChanged: {
        if (!activeFocus) {
            const isCovered = KeyboardFocus.isEnclosed() || Navigator.topIndex >= 0 || !Window.active
            chatLeft = isCovered ? rows.currentId : 0
            rows.currentId = 0
        } else if (chatLeft !== 0) {
            rows.currentId = chatLeft
        } else {
            rows.step(0)                    // to the open chat, or the first one
        }
    }
    Keys.onPressed: event => {
        const page = Math.max(1, Math.floor(view.height / rows.rowHeight) - 1)
        const steps = { [Qt.Key_Up]: -1, [Qt.Key_Down]: 1, [Qt.Key_PageUp]: -page, [Qt.Key_PageDown]: page,
                        [Qt.Key_Home]: -rows.chats.count, [Qt.Key_End]: rows.chats.count }
        event.accepted = event.key in steps
        if (!event.accepted)
            return
        KeyboardFocus.setShown(true)
        if (!rows.step(steps[event.key]) && event.key === Qt.Key_Up)
            KeyboardFocus.step(false)
    }
    Keys.onReturnPressed: home.openChat.select(rows.currentId)
    Keys.onEnterPressed: home.openChat.select(rows.currentId)
    Keys.onSpacePressed: home.openChat.select(rows.currentId)
    Keys.onMenuPressed: chatMenu.ask(rows.currentId, rows, 24, rows.currentTop + 40)

    Connections {
        target: list.home.openChat
        function onChanged() { list.chatLeft = 0 }
    }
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
            onCurrentIdChanged: if (currentId !== 0 && KeyboardFocus.isShown) list.show(currentTop)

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
    Rectangle {                             // chats go softly out of sight, also at the top
        width: parent.width
        height: 16
        opacity: Math.min(1, view.contentY / height)
        gradient: Gradient {
            GradientStop { position: 0; color: Theme.sidebarColor }
            GradientStop { position: 1; color: Qt.alpha(Theme.sidebarColor, 0) }
        }
    }
    Component {
        id: wholeRow
        ChatRow {
            objectName: "chat" + chatId
            onClicked: list.home.openChat.select(chatId)
            onMenuWanted: (x, y) => chatMenu.ask(chatId, this, x, y)
            MessageDrop { onDropped: drop => forwarding.ask(drop.source.messageIds, parent) }
        }
    }
    Component {
        id: compactRow
        CompactChatRow {
            objectName: "chat" + chatId
            onClicked: list.home.openChat.select(chatId)
            onMenuWanted: (x, y) => chatMenu.ask(chatId, this, x, y)
            MessageDrop { onDropped: drop => forwarding.ask(drop.source.messageIds, parent) }
        }
    }
    ChatMenu {
        id: chatMenu
        actions: list.home.actions
    }
    ConfirmDialog {
        id: forwarding

        property var messageIds
        property var chatId

        function ask(messageIds, row) {
            forwarding.messageIds = messageIds
            chatId = row.chatId
            message = Texts.forwardMessageTo.arg(list.home.nameOf(row.chatId))
            open()
        }

        title: Texts.forward
        confirmText: Texts.forward
        onAccepted: list.home.forward(messageIds, chatId)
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
        width: parent.width - 16
        visible: list.home.chats.isEmpty
        text: Texts.noChats
        anchors.verticalCenterOffset: Math.min(0, Math.max(12, parent.height - 120) - parent.height / 2)    // above the soft end
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap                 // beside a narrow sidebar's edges
    }
}
