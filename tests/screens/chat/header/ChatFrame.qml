import QtQuick
import Kolta.Ui
import Kolta.Screens

// What stands around the messages of an open chat.
Item {
    id: frame

    property int chatId
    property bool isChannel: false
    property bool canGoBack: true
    property real textScale: 1
    property int timesBack: 0

    objectName: "frame"

    ChatBackground { anchors.fill: parent }
    ConversationHeader {
        objectName: "header"
        anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 10; rightMargin: 10; topMargin: 4 }
        chatId: frame.chatId
        canGoBack: frame.canGoBack
        textScale: frame.textScale
        onBack: ++frame.timesBack
    }
    ChannelBar {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        visible: frame.isChannel
        chatId: frame.chatId
    }
    ChatLockCover {
        objectName: "lockCover"
        anchors.fill: parent
        chatId: frame.chatId
        canGoBack: frame.canGoBack
        onBack: ++frame.timesBack
    }
}
