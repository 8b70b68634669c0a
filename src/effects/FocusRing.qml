import QtQuick
import Kolta.Ui

// Shows where the keyboard is, while it is used to get about. A gap keeps it apart from buttons of its own colour.
Rectangle {
    readonly property real reach: 4

    anchors { fill: parent; margins: -reach }
    visible: parent.activeFocus && KeyboardFocus.isShown
    color: "transparent"
    border { width: 2; color: Theme.accentColor }
}
