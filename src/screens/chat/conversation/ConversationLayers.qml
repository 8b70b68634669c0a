import QtQuick
import Kolta.Ui
import Kolta.Screens

// What an open chat consists of, from back to front.
FocusScope {
    id: layers

    required property ChatScreenItem screen
    readonly property ConversationList list: screen.list
    readonly property real bottomBarHeight: bottomBar.height

    Binding {
        target: layers.list
        property: "bottomBarHeight"
        value: layers.bottomBarHeight
    }
    ConversationArea {
        id: area
        anchors.fill: parent
        list: layers.list
        topInset: 70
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
    DayBadge {
        anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: 68 }
        list: layers.list
    }
    ScrollDownButton {
        anchors { right: parent.right; rightMargin: 14; bottom: parent.bottom; bottomMargin: layers.bottomBarHeight + 12 }
        list: layers.list
    }
}
