import QtQuick
import Kolta.Ui
import Kolta.Screens

// What an open chat consists of, from back to front.
FocusScope {
    id: layers

    required property ChatScreenItem screen
    property bool canGoBack: false
    readonly property ConversationList list: screen.list
    readonly property real pinnedHeight: pinned.visible ? 58 : 0
    readonly property real bottomBarHeight: channelBar.visible ? channelBar.height : bottomBar.height

    Component.onCompleted: if (KeyboardFocus.isShown && !cover.isLocked) screen.composer.focusWanted()

    Binding {
        target: layers.list
        property: "bottomBarHeight"
        value: channelBar.visible ? channelBar.height : bottomBar.room
    }
    ChatBackground {
        id: background
        anchors.fill: parent
    }
    Connections {
        target: layers.screen.composer
        function onSent() { background.pulse() }
    }
    Connections {
        target: layers.screen.files
        function onUploading() { background.pulse() }
    }
    ConversationArea {
        id: area
        anchors.fill: parent
        list: layers.list
        topInset: 70 + layers.pinnedHeight
        delegate: MessageRow { messages: layers.screen.messages }
        onTapped: forceActiveFocus()
        onDragStarted: forceActiveFocus()
    }
    FadingFrost {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: layers.bottomBarHeight
        visible: bottomBar.visible
    }
    ConversationBar {
        id: bottomBar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        screen: layers.screen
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
        record: layers.screen.record
        canGoBack: layers.canGoBack
        textScale: layers.screen.textScale
        onBack: layers.screen.back()
    }
    DayBadge {
        anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: 68 + layers.pinnedHeight }
        list: layers.list
    }
    PinnedCapsule {
        id: pinned
        anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 14; rightMargin: 14; topMargin: 68 }
        pins: layers.screen.pins
    }
    ChannelBar {
        id: channelBar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        visible: layers.screen.isChannel
        record: layers.screen.record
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
    }
    ChatLockCover {
        id: cover
        anchors.fill: parent
        record: layers.screen.record
        canGoBack: layers.canGoBack
        onBack: layers.screen.back()
        onIsLockedChanged: if (!isLocked) area.forceActiveFocus()
    }
}
