import QtQuick
import Kolta.Ui
import Kolta.Screens

// The frame of the pages that list what was shared in a chat.
FocusScope {
    id: page

    property alias title: bar.title
    property alias closingTime: swipe.closingTime
    property bool isCovered: false
    property bool isClosed: false           // the chat waits for its PIN, or is there no more: nothing of it is to be seen
    readonly property bool isMoved: swipe.isMoved
    readonly property bool mustClose: isClosed && !isCovered
    readonly property real sideMargin: Math.max(0, Math.floor((width - 640) / 2))
    default property alias content: body.data

    focus: true
    onMustCloseChanged: if (mustClose) Qt.callLater(() => { if (page.mustClose) Navigator.pop() })

    SwipeToPop {
        id: swipe
        anchors.fill: parent
        focus: true
        isCovered: page.isCovered
        onPopped: Navigator.pop()

        Page {
            anchors.fill: parent

            AppBar {
                id: bar
                x: page.sideMargin
                y: titleBar.height
                width: parent.width - 2 * x
            }
            Item {
                id: body
                anchors { left: parent.left; right: parent.right; top: bar.bottom; bottom: parent.bottom }
                visible: !page.isClosed
            }
        }
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
}
