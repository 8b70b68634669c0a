import QtQuick
import Kolta.Ui

// Makes what it holds a page that can be pushed away to the right, from its left half, or closed by Escape. The page
// below is to be seen while `isMoved`.
FocusScope {
    id: swipe

    property bool closesOnEscape: true
    property bool isCovered: false          // by another page, or it is on its way out
    property int closingTime: 400           // ms for the whole width
    property real offset: 0
    readonly property real part: width > 0 ? offset / width : 0
    readonly property bool isMoved: part > 0.001
    default property alias content: page.data
    signal popped()

    function springBack() {
        back.duration = Motion.ms(Swipe.returnTime(part))
        back.start()
    }
    function letGo(velocity) {
        if (!Swipe.closes(part, velocity))
            return springBack()
        away.duration = Motion.ms(Swipe.closingTime(part, closingTime))
        away.start()
    }

    Component.onCompleted: forceActiveFocus()
    Keys.onEscapePressed: event => {
        event.accepted = closesOnEscape
        if (closesOnEscape)
            popped()
    }

    NumberAnimation {
        id: back
        target: swipe
        property: "offset"
        to: 0
        easing.type: Easing.OutCubic
    }
    NumberAnimation {
        id: away
        target: swipe
        property: "offset"
        to: swipe.width
        easing: Motion.easeOut
        onFinished: swipe.isCovered ? swipe.springBack() : swipe.popped()
    }
    Rectangle {
        anchors.fill: parent
        visible: swipe.isMoved
        color: "black"
        opacity: 0.45 * (1 - swipe.part)
    }
    Item {                                  // a drag counts only if it begins here
        width: parent.width / 2
        height: parent.height

        FlingHandler {
            id: drag

            property real last: 0
            property bool isCancelled: false

            enabled: swipe.activeFocus || !KeyboardFocus.isEnclosed()       // Qt also hands it the presses on a dialog above
            yAxis.enabled: false
            onTranslationChanged: {
                if (!active)
                    return
                swipe.offset = Math.max(0, Math.min(swipe.width, swipe.offset + activeTranslation.x - last))
                last = activeTranslation.x
            }
            onCanceled: isCancelled = active                // Qt also says so after every release
            onActiveChanged: {
                if (active) {
                    back.stop()
                    away.stop()
                    swipe.offset = last = 0
                    isCancelled = false
                } else if (isCancelled) {
                    swipe.springBack()
                } else {
                    swipe.letGo(speed.x)
                }
            }
        }
        RoundedClip {
            id: page
            x: swipe.offset
            width: swipe.width
            height: swipe.height
            radius: swipe.isMoved ? 44 : 0
        }
    }
}
