import QtQuick
import Kolta.Ui

// What lies over the pages and takes all input while it is open. Declared where it belongs, it moves to the window's
// layer for dialogs and menus when it opens. Its children lay themselves out in the whole window. It makes way for a page
// that is opened later, and is back when that closes. One that opens during a call waits for its end.
FocusScope {
    id: popup

    property var style: Motion.menuStyle
    property color dimColor: "transparent"
    property bool fillsWindow: false        // with black, in both themes; its upper 32 pixels are the title bar's
    property bool closesOnPressOutside: true
    property bool closesOnEscape: true
    property bool isBeside: false           // something in the window, which moves when that changes its size: it closes then
    property bool isOpen: false
    property real shown: 0                  // 0 to 1 as it comes
    property Item focusBefore
    property int pageBelow: -1
    readonly property int topPage: Navigator.topIndex
    readonly property bool makesWay: isOpen && Navigator.topIndex > pageBelow
    readonly property bool isOutOfSight: makesWay || KeyboardFocus.cover !== null || Attendance.isBehindLock
                                         || [Window.Hidden, Window.Minimized].includes(Window.visibility)
    readonly property bool isOverNight: {   // what it dims is dark in both themes; that may go before it does
        if (!visible)
            return false
        const layer = neighbours()
        return layer.slice(0, layer.indexOf(popup)).some(other => other.visible && other.fillsWindow === true)
            || Window.window?.pageLayer?.isNight === true
    }
    signal opened()
    signal closed()
    signal gone()                           // after the last movement

    function open() {
        if (isOpen)
            return
        const window = Window.window
        focusBefore = KeyboardFocus.cover !== null ? KeyboardFocus.focusBelow : window.activeFocusItem
        pageBelow = Navigator.pages.lastIndex()         // a call lies over the pages
        parent = null                       // above what was opened earlier
        parent = window.popupLayer
        isOpen = true
        Navigator.noteOpened()
        if (makesWay)
            focusBefore = null              // it is the call's
        else
            takeKeyboard()
        move()
        opened()
    }

    function takeKeyboard() {
        if (focusBefore === null)
            focusBefore = Window.activeFocusItem
        KeyboardFocus.enclose(popup)
        forceActiveFocus()
    }

    function close() {
        if (!isOpen)
            return
        const isInFront = KeyboardFocus.release(popup) || activeFocus
        isOpen = false
        if (!isInFront)
            leaveKeyboard()
        else if (focusBefore)
            focusBefore.forceActiveFocus()
        else
            handOnKeyboard()
        move()
        closed()
    }

    // In the same layer, from the lowest to the highest. One that is about to be deleted is null there.
    function neighbours() { return Array.from(parent?.children ?? []).filter(other => other !== null) }

    // It closes by itself, below something else: that keeps the keyboard, and doesn't give it back to what goes now.
    function leaveKeyboard() {
        for (const other of neighbours()) {
            let item = other.isOpen === true ? other.focusBefore : null
            while (item && item !== popup)
                item = item.parent
            if (item === popup)
                other.focusBefore = focusBefore
        }
    }

    // What had it has gone, or nothing had it: the window was in the background.
    function handOnKeyboard() {
        const others = neighbours().filter(other => other.isOpen === true && !other.makesWay)
        if (others.length > 0)
            others[others.length - 1].forceActiveFocus()
        else
            Window.window?.pageLayer?.takeKeyboard()
    }

    function leavePlace() {
        if (isBeside && isOpen && !settling.running)
            close()
    }

    function move() {
        motion.stop()
        if (motion.duration > 0) {
            motion.start()
            return
        }
        shown = motion.to                   // an animation without a duration doesn't say that it has finished
        if (!isOpen)
            Qt.callLater(tellGone)          // who has closed it may be about to say what was chosen
    }

    function tellGone() {
        if (!isOpen)
            gone()
    }

    anchors.fill: parent
    visible: (isOpen || shown > 0) && !makesWay        // from the start, or a double click would reach what lies below
    enabled: isOpen || shield.pressed       // without the release it would let the next press through
    onWidthChanged: leavePlace()
    onHeightChanged: leavePlace()
    onTopPageChanged: if (isOpen) pageBelow = Math.min(pageBelow, Navigator.pages.lastIndex())      // that one may close
    onMakesWayChanged: {
        if (makesWay) {
            KeyboardFocus.release(popup)
        } else if (isOpen) {
            takeKeyboard()
        }
    }
    Keys.onEscapePressed: event => {
        event.accepted = closesOnEscape
        if (closesOnEscape)
            close()
    }

    Timer {                                 // it has taken the keyboard, and one on the screen may go for that
        id: settling
        interval: 1000
        running: popup.isOpen
    }
    NumberAnimation {
        id: motion
        target: popup
        property: "shown"
        to: popup.isOpen ? 1 : 0
        duration: popup.isOpen ? popup.style.duration : popup.style.reverseDuration
        easing: popup.isOpen ? popup.style.curve : popup.style.reverseCurve
        onFinished: popup.tellGone()
    }
    Rectangle {
        anchors.fill: parent
        color: popup.dimColor
        opacity: popup.shown
    }
    PointerShield {
        id: shield
        anchors.fill: parent
        onPressed: if (popup.closesOnPressOutside && popup.shown > 0) popup.close()
    }
    CustomTitleBar {                        // those below are covered: the window stays movable
        z: popup.fillsWindow ? 1 : 0
        width: parent.width
        opacity: popup.fillsWindow ? 1 : popup.shown
        transparent: true
        iconColor: {
            if (popup.fillsWindow)
                return "white"
            if (popup.dimColor.a === 0)     // the icons below are as good as ever
                return "transparent"
            if (Theme.dark || popup.dimColor.a > 0.7)
                return Theme.textSecondaryColor
            return Qt.alpha(popup.isOverNight ? "white" : "black", 0.6)
        }
    }
}
