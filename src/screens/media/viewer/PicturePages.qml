import QtQuick
import Kolta.Ui
import Kolta.Screens

// Pictures side by side, turned like pages.
ListView {
    id: pages

    property var pictures
    property int start: 0
    readonly property bool isZoomed: currentItem !== null && currentItem.isZoomed
    signal turned(int page)

    function turnTo(page) {
        turning.from = contentX
        turning.to = page * width
        turning.restart()
    }

    orientation: ListView.Horizontal
    snapMode: ListView.SnapOneItem
    highlightRangeMode: ListView.StrictlyEnforceRange
    highlightMoveDuration: 0
    boundsBehavior: Flickable.StopAtBounds
    interactive: pictures.length > 1 && !isZoomed
    model: pictures.length
    cacheBuffer: width > 0 ? width : 0
    currentIndex: start
    onCurrentIndexChanged: turned(currentIndex)

    NumberAnimation {
        id: turning
        target: pages
        property: "contentX"
        duration: Motion.ms(250)
        easing.type: Easing.InOutQuad
    }
    delegate: ZoomedPicture {
        required property int index
        width: pages.width
        height: pages.height
        picture: pages.pictures[index]
    }
}
