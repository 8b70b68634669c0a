import QtQuick
import Kolta.Ui
import Kolta.Screens

// The signed-in account: the sidebar beside the open chat, or in a narrow window one of them.
FocusScope {
    id: screen

    property alias conversation: pane.conversation
    readonly property bool isWide: width >= 600
    readonly property bool isListCovered: !isWide && pane.isOpen
    readonly property real narrowestChat: handle.lineWidth + (Window.window?.minimumWidth ?? 0)

    onIsListCoveredChanged: if (isListCovered && activeFocus) pane.takeFocus()      // the hidden list would keep the keyboard

    // What is typed beside the open chat is meant for it, but not among what a search has found.
    Keys.forwardTo: pane.chat !== null && home.search.query === "" ? [pane.chat] : []

    Connections {                           // who has opened a chat is done with the list and with searching
        target: home.openChat
        function onOpened() {
            if (Navigator.topIndex < 0 && !KeyboardFocus.hasDialog())
                pane.takeFocus()
        }
    }
    Home {
        id: home
        isShown: !screen.Window.window || ![Window.Hidden, Window.Minimized].includes(screen.Window.visibility)
    }
    Rectangle {
        anchors.fill: parent
        color: Theme.scaffoldBackgroundColor
    }
    Sidebar {
        id: sidebar
        objectName: "sidebar"
        width: screen.isWide ? Math.min(home.sidebar.value, Math.max(0, parent.width - screen.narrowestChat)) : parent.width
        height: parent.height
        topPadding: titleBar.height
        visible: !screen.isListCovered
        home: home
    }
    ChatPane {
        id: pane
        objectName: "chatPane"
        x: screen.isWide ? sidebar.width + handle.lineWidth : 0
        y: titleBar.height
        width: parent.width - x
        height: parent.height - y
        visible: screen.isWide || isOpen
        home: home
        isAlone: !screen.isWide
    }
    SidebarHandle {
        id: handle
        objectName: "sidebarHandle"
        anchors.left: sidebar.right
        height: parent.height
        visible: screen.isWide
        sidebarWidth: sidebar.width
        onDragged: (from, distance) => home.sidebar.drag(from, distance)
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
}
