import QtQuick
import Kolta.Ui

// Shows where the keyboard is, while it is used to get about.
Rectangle {
    anchors { fill: parent; margins: -2 }
    visible: parent.activeFocus && KeyboardFocus.isShown
    color: "transparent"
    border { width: 2; color: Theme.accentColor }
}
