import QtQuick
import Kolta.Ui
import Kolta.Screens

// A chat that was opened from within another one, over it.
Page {
    id: page

    property var record                     // the chat's
    property var targetMessageId: 0         // 0 = none in particular
    property bool isFromNotification: false
    property bool isArriving: true          // the page still slides in
    readonly property bool mustClose: chat.hasEnded && !isCovered

    function giveWay() {
        if (mustClose) {
            Navigator.uncovering()
            Navigator.pop()
        }
    }

    onMustCloseChanged: if (mustClose) Qt.callLater(giveWay)

    CustomTitleBar {
        id: titleBar
        width: parent.width
    }
    ChatScreen {
        id: chat
        anchors { left: parent.left; right: parent.right; top: titleBar.bottom; bottom: parent.bottom }
        focus: true
        record: page.record
        targetMessageId: page.targetMessageId
        isFromNotification: page.isFromNotification
        isArriving: page.isArriving
        canGoBack: true
        onBack: Navigator.pop()
    }
}
