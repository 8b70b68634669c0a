import QtQuick
import Kolta.Ui
import Kolta.Screens

// Where the screens of a call lie: over all pages, and none of them, so that nobody can close them but the call's end.
FocusScope {
    id: callLayer

    readonly property bool isUp: CurrentCall.isThere
    readonly property bool hidesPages: incoming.isSettled || talk.isSettled

    function tellPages() { Navigator.setOverlay(isUp, hidesPages) }
    function keepFocus() {                  // from a page or dialog that opens below
        let holder = Window.activeFocusItem
        while (holder && holder !== callLayer)
            holder = holder.parent
        if (isUp && !holder && !KeyboardFocus.cover)
            forceActiveFocus()
    }

    onHidesPagesChanged: tellPages()
    onIsUpChanged: {
        if (!isUp)
            KeyboardFocus.release(callLayer)
        tellPages()
        if (isUp) {
            KeyboardFocus.enclose(callLayer)
            forceActiveFocus()
        }
    }
    onActiveFocusChanged: if (isUp && !activeFocus) Qt.callLater(keepFocus)

    CallRoute {
        id: incoming
        isShown: CurrentCall.isIncoming
        isCovered: talk.isSettled
        enabled: !talk.isShown
        focus: !talk.isShown
        source: "IncomingCallScreen.qml"
    }
    CallRoute {
        id: talk
        isShown: CurrentCall.hasCallScreen
        focus: isShown
        source: "CallScreen.qml"
    }
}
