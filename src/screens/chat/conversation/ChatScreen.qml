import QtQuick
import Kolta.Ui
import Kolta.Screens

// An open chat: its messages, and the place to write.
ChatScreenItem {
    id: chatScreen

    property bool canGoBack: false          // to what lies below it, or to the list of a narrow window
    property bool recordsAtOnce: false      // without a press on its ring

    objectName: "chatScreen"
    clip: true
    Component.onDestruction: close()
    Keys.onPressed: event => {
        event.accepted = !event.isAutoRepeat && (event.key === Qt.Key_PageUp || event.key === Qt.Key_PageDown)
        if (event.accepted)
            list.scrollByPage(event.key === Qt.Key_PageUp)
    }

    Rectangle {
        anchors.fill: parent
        color: Theme.scaffoldBackgroundColor
    }
    Loader {
        id: conversation
        width: parent.width - panels.room
        height: parent.height
        focus: true
        active: chatScreen.isOpen
        sourceComponent: ConversationLayers {
            screen: chatScreen
            canGoBack: chatScreen.canGoBack
        }
    }
    SidePanels {
        id: panels
        anchors { right: parent.right; top: parent.top; bottom: parent.bottom }
        screen: chatScreen
        conversation: conversation.item
    }
    Loader {
        anchors.fill: parent
        active: chatScreen.showsRoundRecorder
        sourceComponent: HoneycombRecorderOverlay {
            chatId: chatScreen.chatId
            startsAtOnce: chatScreen.recordsAtOnce
            backdrop: conversation
            Component.onCompleted: forceActiveFocus()
            onSent: (path, seconds) => {
                chatScreen.showsRoundRecorder = false
                chatScreen.sendRoundVideo(path, seconds)
            }
            onClosed: Qt.callLater(() => chatScreen.showsRoundRecorder = false)     // it may close while it opens
        }
    }
}
