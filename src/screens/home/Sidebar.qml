import QtQuick
import Kolta.Ui
import Kolta.Screens

Rectangle {
    id: sidebar

    required property Home home
    readonly property bool isCompact: home.sidebar.isCollapsed
    signal entered()                        // a chat was opened by the keyboard
    property real topPadding: 0             // the title bar lies there

    color: Theme.sidebarColor

    SidebarHeader {
        id: header
        y: sidebar.topPadding
        width: parent.width
        home: sidebar.home
    }
    SelfChatRow {
        id: selfChat
        objectName: "selfChat"
        anchors { top: header.bottom; left: parent.left; right: parent.right; margins: sidebar.isCompact ? 0 : 4; topMargin: 0 }
        home: sidebar.home
        Keys.onDownPressed: KeyboardFocus.step(true)
    }
    ChatList {
        objectName: "chats"
        anchors { top: selfChat.bottom; bottom: parent.bottom; left: parent.left; right: parent.right }
        home: sidebar.home
        onEntered: sidebar.entered()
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
    AccountsButton {
        anchors { left: parent.left; leftMargin: 12; bottom: parent.bottom; bottomMargin: 16 }
        visible: !sidebar.isCompact
    }
}
