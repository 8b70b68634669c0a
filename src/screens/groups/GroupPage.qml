import QtQuick
import Kolta.Ui

// The frame of a group's pages: it can be pushed away, and keeps the window's own buttons.
SwipeToPop {
    id: page

    readonly property real maximumWidth: 640
    default property alias body: bodyPlace.data

    function close(result) {
        if (!isCovered)
            Navigator.pop(result)
    }

    onPopped: close()

    content: [
        Rectangle {
            anchors.fill: parent
            color: Theme.scaffoldBackgroundColor
        },
        CustomTitleBar {
            id: titleBar
            width: parent.width
        },
        Item {
            id: bodyPlace
            anchors { fill: parent; topMargin: titleBar.height }
        }
    ]
}
