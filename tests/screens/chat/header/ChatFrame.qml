import QtQuick
import Kolta.Ui
import Kolta.Screens

// What stands around the messages of an open chat.
Loader {
    id: frame

    property var record
    property bool isChannel: false
    property bool canGoBack: true
    property real textScale: 1
    property int timesBack: 0

    objectName: "frame"
    active: record !== undefined
    sourceComponent: Item {
        ChatBackground { anchors.fill: parent }
        ConversationHeader {
            anchors { left: parent.left; right: parent.right; top: parent.top; leftMargin: 10; rightMargin: 10; topMargin: 4 }
            record: frame.record
            canGoBack: frame.canGoBack
            textScale: frame.textScale
            onBack: ++frame.timesBack
        }
        ChannelBar {
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            visible: frame.isChannel
            record: frame.record
        }
        ChatLockCover {
            objectName: "lockCover"
            anchors.fill: parent
            record: frame.record
            canGoBack: true
            onBack: ++frame.timesBack
        }
    }
}
