import QtQuick
import Kolta.Ui
import Kolta.Screens

// Hides an open chat until its PIN has been entered.
FocusScope {
    id: cover

    property alias record: lock.record
    property bool canGoBack: false
    readonly property bool isLocked: lock.isLocked
    signal back()

    visible: isLocked
    onIsLockedChanged: if (isLocked) focus = true       // once the chat has the keyboard again
    Keys.onPressed: event => event.accepted = event.key !== Qt.Key_Escape       // nothing below is typed into

    ChatLock {
        id: lock
    }
    Loader {
        anchors.fill: parent
        focus: true
        active: cover.isLocked
        sourceComponent: InlinePinEntry {
            chatId: lock.chatId
            // The program's lock locks its chats, too. Then what lies over them gets the keyboard back.
            takesKeyboard: KeyboardFocus.cover === null || cover.parent?.visible === true && !KeyboardFocus.hasDialog()
        }
    }
    BackButton {
        objectName: "lockedBackButton"
        x: 10
        y: 9
        visible: cover.canGoBack
        onClicked: cover.back()
    }
}
