import QtQuick
import Kolta.Ui

// One screen of a call. It comes and goes like a page, and exists only while something of it is to be seen.
FocusScope {
    id: route

    property bool isShown: false
    property bool isCovered: false
    property alias source: loader.source
    readonly property bool isSettled: isShown && place === 0
    property real place: 1                  // 1 beyond the right edge, 0 at rest

    x: place * width
    width: parent.width
    height: parent.height
    visible: loader.active && !isCovered
    onIsShownChanged: {
        slide.stop()
        slide.to = isShown ? 0 : 1
        const isAway = [Window.Hidden, Window.Minimized].includes(Window.visibility)
        slide.duration = isAway ? 0             // it comes up for the call, not for the chat below
                       : isShown ? Motion.pageStyle.duration : Motion.pageStyle.reverseDuration
        slide.easing = isShown ? Motion.pageStyle.curve : Motion.pageStyle.reverseCurve
        slide.start()
    }

    NumberAnimation {
        id: slide
        target: route
        property: "place"
    }
    PointerShield {                         // over all that lies below, from the start: dialogs there are out of sight already
        x: route.isShown ? -route.x : 0
        width: parent.width
        height: parent.height
    }
    RoundedClip {
        anchors.fill: parent
        radius: slide.running ? 44 : 0

        Loader {
            id: loader
            anchors.fill: parent
            active: route.isShown || route.place < 1
            focus: true
        }
    }
}
