import QtQuick
import Kolta.Ui

// One page of the navigator: it slides in from the right, with rounded corners while it moves, and keeps its state
// while others cover it. A page with a property `isCovered` is told when that happens, one with `isArriving` whether it
// still slides in; one with `isMoved` lets see what lies below it; one that `isOver` goes at once, from below others;
// one that `isNight` is dark behind the window's buttons in both themes.
FocusScope {
    id: route

    required property int index
    required property int key
    required property var entry
    required property bool isLeaving

    readonly property bool isFront: index >= 0 && index === Navigator.topIndex      // a page that is gone has no index
    readonly property bool isMoved: loader.item !== null && loader.item.isMoved === true
    readonly property bool isOver: loader.item !== null && loader.item.isOver === true
    readonly property bool isNight: loader.item !== null && loader.item.isNight === true
    property real place: 1                  // 1 beyond the right edge, 0 at rest
    property bool tellsCovered: false
    property bool tellsArriving: false

    // Never at once: a slide can end in the moment of its start, while the list still tells its row that it leaves.
    function go() { Navigator.pages.gone(key) }

    x: place * width
    visible: index >= Navigator.coveringIndex

    Component.onCompleted: {
        loader.setSource(entry.source, entry.properties)
        forceActiveFocus()
        slide.start()
    }
    onIsLeavingChanged: {
        if (isMoved)                        // it went away by itself
            Qt.callLater(go)
        else
            slide.restart()
    }
    onIsOverChanged: if (isOver) Qt.callLater(go)
    onIsMovedChanged: {
        if (isMoved)
            Navigator.moved(key)
        else if (!slide.running)
            Navigator.settled(key)
    }
    onIsFrontChanged: if (isFront) forceActiveFocus()

    NumberAnimation {
        id: slide
        target: route
        property: "place"
        to: route.isLeaving ? 1 : 0
        duration: route.isLeaving ? Motion.pageStyle.reverseDuration : Motion.pageStyle.duration
        easing: route.isLeaving ? Motion.pageStyle.reverseCurve : Motion.pageStyle.curve
        onFinished: {
            if (route.isLeaving)
                Qt.callLater(route.go)
            else
                Navigator.settled(route.key)
        }
    }
    PointerShield {                         // over all that lies below, or a double click would open the page twice
        x: route.isLeaving ? 0 : -route.x
        width: parent.width
        height: parent.height
    }
    RoundedClip {
        anchors.fill: parent
        radius: slide.running ? 44 : 0

        Loader {
            id: loader
            anchors.fill: parent
            focus: true
            onLoaded: {                     // a binding that asked would depend on what it sets
                route.tellsCovered = item.isCovered !== undefined
                route.tellsArriving = item.isArriving !== undefined
            }
        }
    }
    PointerShield {                         // or a second click on "back" closes the next page, too
        anchors.fill: parent
        visible: route.isLeaving
    }
    Binding {
        target: loader.item
        when: route.tellsCovered
        property: "isCovered"
        value: !route.isFront
    }
    Binding {
        target: loader.item
        when: route.tellsArriving
        property: "isArriving"
        value: route.place > 0 && !route.isLeaving
    }
}
