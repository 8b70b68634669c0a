import QtQuick
import Kolta.Ui
import Kolta.Screens

// The signed-in account: the sidebar beside the open chat, or in a narrow window one of them.
FocusScope {
    id: screen

    property alias conversation: pane.conversation
    readonly property bool isWide: width >= 600

    Home {
        id: home
        isShown: !screen.Window.window || ![Window.Hidden, Window.Minimized].includes(screen.Window.visibility)
    }
    Rectangle {
        anchors.fill: parent
        color: Theme.scaffoldBackgroundColor
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
    }
    Item {
        anchors { top: titleBar.bottom; bottom: parent.bottom; left: parent.left; right: parent.right }

        Sidebar {
            id: sidebar
            objectName: "sidebar"
            width: screen.isWide ? home.sidebar.value : parent.width
            height: parent.height
            visible: screen.isWide || !pane.isOpen
            home: home
        }
        SidebarHandle {
            id: handle
            objectName: "sidebarHandle"
            anchors.left: sidebar.right
            height: parent.height
            visible: screen.isWide
            onDragged: dx => home.sidebar.drag(dx)
        }
        ChatPane {
            id: pane
            objectName: "chatPane"
            anchors { left: screen.isWide ? handle.right : parent.left; right: parent.right }
            height: parent.height
            visible: screen.isWide || isOpen
            home: home
            isAlone: !screen.isWide
        }
    }
}
