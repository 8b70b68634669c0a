import QtQuick
import Kolta.Ui
import Kolta.Screens

// What the sidebar's search has found, in sections.
Item {
    id: results

    required property Home home
    readonly property SidebarSearch search: home.search
    readonly property bool isCompact: home.sidebar.isCollapsed
    signal backWanted()                     // to the field, by the keyboard
    signal menuWanted(Item row, real x, real y)         // of a chat
    signal dropped(var messageIds, Item row)            // on a chat

    function step(direction) {
        let row = view.currentIndex + direction
        while (row >= 0 && row < view.count && !search.canOpen(row))
            row += direction
        if (row >= 0 && row < view.count)
            view.currentIndex = row
        else if (direction < 0)
            backWanted()
    }

    activeFocusOnTab: activeFocus || view.count > 0
    onActiveFocusChanged: {
        view.currentIndex = -1
        if (activeFocus)
            step(1)
    }
    Keys.onUpPressed: step(-1)
    Keys.onDownPressed: step(1)
    Keys.onReturnPressed: enter()
    Keys.onEnterPressed: enter()
    Keys.onEscapePressed: {
        search.clear()
        backWanted()
    }

    // The keyboard waits in the field until the chat is there: what is typed meanwhile isn't for the one still open.
    function enter() {
        const row = view.currentIndex
        backWanted()
        search.open(row)
    }

    ListView {
        id: view
        objectName: "foundRows"
        anchors.fill: parent
        topMargin: 4
        bottomMargin: 80
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        currentIndex: -1
        highlightFollowsCurrentItem: true
        highlightMoveDuration: 0
        model: results.search.rows
        onCountChanged: {                   // an empty list has no use for the keyboard
            if (count === 0 && results.activeFocus)
                results.backWanted()
        }
        footer: Item {
            width: view.width
            height: visible ? 40 : 0
            visible: results.search.isSearching && !results.search.isEmpty
            HoneycombLoader {
                anchors.centerIn: parent
                size: 16
                strokeWidth: 2
            }
        }
        delegate: SearchReveal {
            id: row

            required property int index
            required property foundRow record
            readonly property bool isCurrent: ListView.isCurrentItem && results.activeFocus

            width: view.width
            implicitHeight: body.height
            Component.onCompleted: appears = results.search.takeArrival(index)

            Loader {
                id: body
                width: parent.width
                sourceComponent: [header, chat, person, channel, message][row.record.kind]

                property foundRow record: row.record
                property bool isCurrent: row.isCurrent
                property int index: row.index
            }
        }
        ScrollBar { target: view }
    }
    Component {
        id: header
        Item {
            height: results.isCompact ? 0 : 30
            visible: !results.isCompact
            Icon {
                id: sign
                x: 14
                anchors.verticalCenter: title.verticalCenter
                visible: record.subject === 4
                name: "campaign"
                size: 16
                color: Theme.textSecondaryColor
            }
            Label {
                id: title
                x: sign.visible ? 36 : 14
                anchors { bottom: parent.bottom; bottomMargin: 5 }
                width: parent.width - x - 14
                text: record.title
                color: Theme.textSecondaryColor
                font { pixelSize: 13; weight: 600 }
            }
        }
    }
    Component {
        id: chat
        Loader {
            property var row: record
            property bool current: isCurrent
            property int place: index
            sourceComponent: results.isCompact ? compactChat : wholeChat
        }
    }
    Component {
        id: wholeChat
        ChatRow {
            objectName: "foundChat" + row.subject
            width: view.width
            height: implicitHeight
            chatId: row.subject
            isLast: true
            isCurrent: current
            isSelected: results.home.openChat.id === row.subject
            onClicked: results.search.open(place)
            onMenuWanted: (x, y) => results.menuWanted(this, x, y)
            MessageDrop { onDropped: drop => results.dropped(drop.source.messageIds, parent) }
            Component.onCompleted: results.home.chats.dress(found)
            id: found

            Connections {
                target: results.home.chats
                function onRowsChanged() { results.home.chats.dress(found) }
            }
        }
    }
    Component {
        id: compactChat
        CompactChatRow {
            id: foundPicture
            objectName: "foundChat" + row.subject
            width: view.width
            height: implicitHeight
            chatId: row.subject
            isLast: true
            isCurrent: current
            isSelected: results.home.openChat.id === row.subject
            onClicked: results.search.open(place)
            onMenuWanted: (x, y) => results.menuWanted(this, x, y)
            MessageDrop { onDropped: drop => results.dropped(drop.source.messageIds, parent) }
            Component.onCompleted: results.home.chats.dress(foundPicture)

            Connections {
                target: results.home.chats
                function onRowsChanged() { results.home.chats.dress(foundPicture) }
            }
        }
    }
    Component {
        id: person
        FoundPerson {
            objectName: "foundPerson" + record.subject
            width: view.width
            found: record
            isMarked: isCurrent
            isCompact: results.isCompact
            onClicked: results.search.open(index)
        }
    }
    Component {
        id: channel
        FoundChannel {
            objectName: "foundChannel" + record.subject
            width: view.width
            found: record
            isMarked: isCurrent
            isCompact: results.isCompact
            onClicked: results.search.open(index)
            onToggled: results.search.toggleSubscription(record.subject)
        }
    }
    Component {
        id: message
        FoundMessage {
            objectName: "foundMessage" + record.subject
            width: view.width
            found: record
            isMarked: isCurrent
            isCompact: results.isCompact
            onClicked: results.search.open(index)
        }
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: results.search.isEmpty && results.search.isSearching
        size: 24
        strokeWidth: 2
    }
    Label {
        objectName: "nothingFound"
        anchors.centerIn: parent
        visible: results.search.isEmpty && !results.search.isSearching && !results.isCompact
        text: results.search.hasFailed ? Texts.searchDoesNotAnswer : Texts.nothingFound
        color: Theme.textSecondaryColor
        font.pixelSize: 14
    }
}
