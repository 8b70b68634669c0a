import QtQuick
import Kolta.Ui
import Kolta.Screens

// What an open chat consists of, from back to front.
FocusScope {
    id: layers

    required property ChatScreenItem screen
    property bool canGoBack: false
    readonly property ConversationList list: screen.list
    readonly property bool hasSound: AudioPlayer.attachmentId !== 0 && AudioPlayer.chatId === screen.chatId
    readonly property real soundHeight: hasSound ? 76 : 0
    readonly property real pinnedHeight: (pinned.visible ? 58 : 0) + soundHeight
    readonly property SelectedMessages selected: screen.messages.selected
    readonly property bool isSelecting: selected.isActive
    readonly property bool canWrite: screen.isWritable && !cover.isLocked
    readonly property real bottomBarHeight: isSelecting ? 64 : screen.isChannel ? channelBar.height : bottomBar.height
    property Item focusBefore               // messages were marked

    // A dialog may close, or Tab lead, to what lies below the lock: the PIN would be typed into a message there.
    function keepLocked() {
        if (activeFocus && cover.isLocked && !cover.activeFocus)
            cover.forceActiveFocus()
    }

    onIsSelectingChanged: {
        if (isSelecting)                    // the search may be closed before the marking ends
            focusBefore = searchPlace.activeFocus ? searchPlace.focusBefore : Window.activeFocusItem
        writing.visible = !isSelecting
        if (isSelecting) {
            selectionBar.active = true
            screen.voice.recorder.rest()
            area.forceActiveFocus()
        } else if (searchPlace.activeFocus) {                   // who looks for something goes on
            searchPlace.focusBefore = focusBefore
        } else if (focusBefore !== null && activeFocus) {       // else the user writes elsewhere by now
            focusBefore.forceActiveFocus()
        }
    }
    onActiveFocusChanged: keepLocked()
    Keys.onEscapePressed: event => {
        const chooser = [screen.choosers.emoji, screen.choosers.stickers].find(chooser => canWrite && chooser.isDocked)
        event.accepted = isSelecting || screen.search.isOpen || chooser !== undefined
        if (screen.search.isOpen)
            screen.search.close()
        else if (isSelecting)
            selected.end()
        else if (chooser !== undefined)     // the text still has the keyboard after a click
            chooser.close()
    }
    Component.onCompleted: {
        // A page of its own comes over everything. Another chat may have taken so long that the user is elsewhere by now.
        const isBelow = !screen.isArriving && (Navigator.topIndex >= 0 || KeyboardFocus.isEnclosed())
        if (KeyboardFocus.isShown && !cover.isLocked && !isBelow)
            screen.composer.focusWanted()
    }

    Binding {
        target: layers.list
        property: "bottomBarHeight"
        value: Math.max(layers.isSelecting ? 64 : 0, layers.screen.isChannel ? channelBar.height : bottomBar.room)
    }
    Connections {
        target: layers.list.view
        function onMovingChanged() { layers.screen.messages.setScrolling(layers.list.view.moving) }
    }
    Item {
        id: scene
        anchors.fill: parent
        visible: !cover.isLocked            // effects of its messages would play over the lock

        ChatBackground {
            id: background
            anchors.fill: parent
        }
        ConversationArea {
            id: area

            readonly property MessageCursor cursor: layers.screen.messages.cursor

            function act(event) {
                event.accepted = cursor.bubble !== null
                if (event.accepted && !event.isAutoRepeat)      // held, it would mark a message and leave it by turns
                    cursor.act()
            }

            anchors.fill: parent
            list: layers.list
            topInset: 70 + layers.pinnedHeight
            delegate: MessageRow { messages: layers.screen.messages }
            activeFocusOnTab: true
            onTapped: {
                if (KeyboardFocus.isEnclosed())     // what was held has opened its menu
                    return
                cursor.leave()
                forceActiveFocus()
            }
            onDragStarted: forceActiveFocus()
            onSelectionChanged: if (!KeyboardFocus.isShown) cursor.leave()      // by the pointer, which is elsewhere
            onActiveFocusChanged: if (activeFocus && KeyboardFocus.isShown && cursor.bubble === null) cursor.enter()
            Keys.onUpPressed: cursor.step(true)
            Keys.onDownPressed: cursor.step(false)
            Keys.onReturnPressed: event => act(event)
            Keys.onEnterPressed: event => act(event)
            Keys.onSpacePressed: event => act(event)
            Keys.onMenuPressed: cursor.act()
        }
        Rectangle {
            parent: area.cursor.bubble
            anchors { fill: parent; margins: -3 }
            visible: area.activeFocus
            radius: 21
            color: "transparent"
            border { width: 2; color: Theme.accentColor }
        }
        BurnLayer {
            id: fires
            anchors.fill: parent
            Component.onCompleted: layers.screen.messages.deletion.burnEffect = fires
        }
    }
    Connections {
        target: layers.screen.composer
        function onSent() { background.pulse() }
    }
    Connections {
        target: layers.screen.files
        function onUploading() { background.pulse() }
    }
    FadingFrost {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: layers.bottomBarHeight
        visible: bottomBar.height > 0
    }
    Item {
        id: writing
        anchors.fill: parent
        enabled: visible

        ConversationBar {
            id: bottomBar
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            screen: layers.screen
        }
        ChannelBar {
            id: channelBar
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            visible: layers.screen.isChannel
            record: layers.screen.record
        }
    }
    Loader {                                // stays once it was needed: what it has opened may still be closing
        id: selectionBar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        active: false
        visible: layers.isSelecting
        sourceComponent: SelectionBar {
            selected: layers.selected
            backdrop: scene
        }
    }
    Rectangle {                             // the list ends softly below the header, too
        anchors { left: parent.left; right: parent.right; top: parent.top }
        height: 12
        gradient: Gradient {
            GradientStop { position: 0; color: Theme.scaffoldBackgroundColor }
            GradientStop { position: 0.55; color: Qt.alpha(Theme.scaffoldBackgroundColor, 0.85) }
            GradientStop { position: 1; color: Qt.alpha(Theme.scaffoldBackgroundColor, 0) }
        }
    }
    ConversationHeader {
        anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 10; rightMargin: 10; topMargin: 4 }
        visible: !layers.isSelecting && !layers.screen.search.isOpen
        record: layers.screen.record
        canGoBack: layers.canGoBack
        textScale: layers.screen.textScale
        onBack: layers.screen.back()
        onSearchWanted: layers.screen.search.open()
        onMessageWanted: messageId => layers.screen.messages.jumpTo(messageId)
    }
    ChatSearchPlace {
        id: searchPlace
        anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 10; rightMargin: 10; topMargin: 9 }
        screen: layers.screen
        messages: area
    }
    SelectionHeader {
        anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 10; rightMargin: 10; topMargin: 4 }
        visible: layers.isSelecting && !layers.screen.search.isOpen
        selected: layers.selected
    }
    DayBadge {
        anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: 68 + layers.pinnedHeight + (gamePill.active ? 60 : 0) }
        list: layers.list
    }
    Loader {
        anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 14; rightMargin: 14; topMargin: 68 }
        active: layers.hasSound
        sourceComponent: AudioMiniPlayer {}
    }
    PinnedCapsule {
        id: pinned
        anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 14; rightMargin: 14; topMargin: 68 + layers.soundHeight }
        pins: layers.screen.pins
        isLocked: cover.isLocked
    }
    SeaBattleChatPill {
        id: gamePill
        anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 14; rightMargin: 14 }
        anchors.topMargin: 68 + layers.soundHeight + (pinned.visible ? 60 : 0)
        chatId: layers.screen.chatId
    }
    UnseenReactionsButton {
        anchors { right: parent.right; rightMargin: 14; bottom: parent.bottom }
        anchors.bottomMargin: layers.bottomBarHeight + 64      // above the other button, and the newest message's time
        reactions: layers.screen.messages.reactions
    }
    ScrollDownButton {
        anchors { right: parent.right; rightMargin: 14; bottom: parent.bottom; bottomMargin: layers.bottomBarHeight + 12 }
        list: layers.list
    }
    FileDropArea {
        anchors.fill: parent
        enabled: layers.screen.isWritable && !cover.isLocked
        drop: layers.screen.fileDrop
    }
    MessagePopups {
        messages: layers.screen.messages
        isLocked: cover.isLocked
    }
    ChatLockCover {
        id: cover
        anchors.fill: parent
        record: layers.screen.record
        canGoBack: layers.canGoBack
        onBack: layers.screen.back()
        onIsLockedChanged: if (!isLocked) area.focus = true     // at once, or when the chat has the keyboard again
        onActiveFocusChanged: layers.keepLocked()
    }
}
