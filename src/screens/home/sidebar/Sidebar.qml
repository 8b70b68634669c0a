import QtQuick
import Kolta.Ui
import Kolta.Screens

Rectangle {
    id: sidebar

    required property Home home
    readonly property bool isCompact: home.sidebar.isCollapsed
    property real topPadding: 0             // the title bar lies there

    color: Theme.sidebarColor

    HomeStories {
        id: stories
    }
    SidebarHeader {
        id: header
        y: sidebar.topPadding
        width: parent.width
        home: sidebar.home
        hasStandIn: !middleHasRoom || pile.count === 0 || stories.isOpen
        standIn: StoriesButton {
            id: storiesButton
            stories: stories
        }

        StoryPile {
            id: pile
            objectName: "storyPile"
            opacity: Math.max(0, 1 - 1.5 * strip.shown)
            visible: opacity > 0 && count > 0
            enabled: opacity >= 0.5
            stories: stories
            onClicked: {
                const hasKeyboard = activeFocus     // until it fades
                stories.isOpen = true
                if (hasKeyboard)
                    strip.enter()
            }
        }
    }
    StoryStrip {
        id: strip
        anchors { top: header.bottom; left: parent.left; right: parent.right }
        hasRoom: !sidebar.isCompact
        stories: stories
        onKeyboardFreed: (header.hasStandIn ? storiesButton : selfChat).forceActiveFocus()
    }
    SelfChatRow {
        id: selfChat
        objectName: "selfChat"
        anchors { top: strip.bottom; left: parent.left; right: parent.right; margins: 4; topMargin: 0 }
        home: sidebar.home
        Keys.onDownPressed: KeyboardFocus.step(true)
    }
    PhoneBanner {
        id: phoneBanner
        anchors { top: selfChat.bottom; left: parent.left; right: parent.right; leftMargin: 10; rightMargin: 10; topMargin: visible ? 6 : 0 }
        height: visible ? implicitHeight : 0
        visible: !sidebar.isCompact && sidebar.home.me.hasNoPhone
    }
    TextField {
        id: searchField
        objectName: "sidebarSearch"
        anchors { top: phoneBanner.bottom; left: parent.left; right: parent.right; leftMargin: 10; rightMargin: 10; topMargin: 6 }
        height: visible ? 40 : 0
        visible: !sidebar.isCompact
        icon: "search"
        hint: Texts.searchHint
        font.pixelSize: 14
        text: sidebar.home.search.query
        onTextChanged: sidebar.home.search.query = text
        onAccepted: if (hasFound) results.forceActiveFocus()
        Keys.onDownPressed: {
            if (hasFound)
                results.forceActiveFocus()
            else if (!isSearching)
                KeyboardFocus.step(true)
        }
        Keys.onEscapePressed: event => {
            event.accepted = isSearching
            sidebar.home.search.clear()
        }

        readonly property bool isSearching: sidebar.home.search.query !== ""
        readonly property bool hasFound: isSearching && !sidebar.home.search.isEmpty

        IconButton {
            objectName: "clearSidebarSearch"
            visible: searchField.isSearching
            width: 32
            height: 32
            icon: "close"
            iconSize: 18
            label: Texts.clearSearchField
            color: Theme.textSecondaryColor
            onClicked: sidebar.home.search.clear()
        }
    }
    SearchPaneSwitcher {
        id: panes
        anchors { top: searchField.bottom; topMargin: sidebar.isCompact ? 0 : 4; bottom: parent.bottom; left: parent.left; right: parent.right }
        isFirst: !searchField.isSearching
        first: ChatList {
            id: chats
            objectName: "chats"
            anchors.fill: parent
            home: sidebar.home
        }
        second: SearchResults {
            id: results
            objectName: "searchResults"
            anchors.fill: parent
            home: sidebar.home
            onBackWanted: searchField.forceActiveFocus()
            onMenuWanted: (row, x, y) => chats.menu.ask(row.chatId, row, x, y)
            onDropped: (messageIds, row) => chats.forwarding.ask(messageIds, row)
        }
    }
    Rectangle {                             // the list ends softly
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: 120
        visible: !sidebar.isCompact
        gradient: Gradient {
            GradientStop { position: 0; color: Qt.alpha(Theme.sidebarColor, 0) }
            GradientStop { position: 0.3; color: Qt.alpha(Theme.sidebarColor, 0.5) }
            GradientStop { position: 0.65; color: Qt.alpha(Theme.sidebarColor, 0.9) }
            GradientStop { position: 1; color: Theme.sidebarColor }
        }
    }
    Rectangle {                             // and leaves the words between the buttons alone
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: 60
        visible: !sidebar.isCompact
        gradient: Gradient {
            GradientStop { position: 0; color: Qt.alpha(Theme.sidebarColor, 0) }
            GradientStop { position: 0.3; color: Theme.sidebarColor }
        }
    }
    PlusButton {
        anchors { right: parent.right; rightMargin: 12; bottom: parent.bottom; bottomMargin: 16 }
        visible: !sidebar.isCompact
    }
    ProgramState {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 24 }
        visible: !sidebar.isCompact
        home: sidebar.home
        room: Math.max(60, sidebar.width - 2 * (12 + 44 + 6))
    }
    SettingsButton {
        anchors { left: parent.left; leftMargin: 12; bottom: parent.bottom; bottomMargin: 16 }
        visible: !sidebar.isCompact
    }
}
