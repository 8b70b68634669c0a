import QtQuick
import Kolta.Ui

// Moves the window and holds its buttons. Screens place it at their top.
Rectangle {
    id: bar

    property bool transparent: false
    property bool hasMaximize: true
    property color iconColor: Theme.textSecondaryColor

    function toggleMaximized() {
        const window = Window.window
        if (window.visibility === Window.Maximized)
            window.showNormal()
        else
            window.showMaximized()
    }

    implicitHeight: 32
    color: transparent ? "transparent" : Theme.scaffoldBackgroundColor

    MouseArea {
        property point grip
        property bool hasMoved: false

        anchors { left: parent.left; right: buttons.left; top: parent.top; bottom: parent.bottom }
        preventStealing: true                   // by a page that can be swiped away
        onPressed: mouse => {
            grip = Qt.point(mouse.x, mouse.y)
            hasMoved = false
        }
        onPositionChanged: mouse => {           // not at once: a double click is no move
            if (hasMoved || Math.max(Math.abs(mouse.x - grip.x), Math.abs(mouse.y - grip.y)) < Qt.styleHints.startDragDistance)
                return
            hasMoved = true                     // once: the desktop has the pointer from now on, and may tell of its end late
            Window.window.startSystemMove()
        }
        onDoubleClicked: if (bar.hasMaximize) bar.toggleMaximized()
    }
    Row {
        id: buttons
        anchors.right: parent.right
        TitleBarButton {
            objectName: "minimizeButton"
            icon: "remove"
            label: Texts.minimizeWindow
            iconColor: bar.iconColor
            onClicked: Window.window.showMinimized()
        }
        TitleBarButton {
            objectName: "maximizeButton"
            visible: bar.hasMaximize
            icon: Window.window && Window.window.visibility === Window.Maximized ? "filter_none" : "crop_square"
            label: Texts.maximizeWindow
            iconColor: bar.iconColor
            onClicked: bar.toggleMaximized()
        }
        TitleBarButton {
            objectName: "closeButton"
            icon: "close"
            label: Texts.closeDialog
            iconColor: bar.iconColor
            isClose: true
            onClicked: Window.window.close()
        }
    }
}
