import QtQuick
import Kolta.Ui
import Kolta.Screens

// Pictures side by side, turned like pages.
ListView {
    id: pages

    property var pictures
    property int start: 0
    property size seenSize                  // of the one at the start
    property bool isReady: false
    readonly property bool isZoomed: currentItem !== null && currentItem.isZoomed
    signal turned(int page)

    function begin() {
        currentIndex = start
        positionViewAtIndex(start, ListView.Beginning)
        isReady = true
    }

    objectName: "picturePages"
    orientation: ListView.Horizontal
    snapMode: ListView.SnapOneItem
    highlightRangeMode: ListView.StrictlyEnforceRange
    highlightMoveDuration: isReady ? Motion.ms(250) : 0
    highlightMoveVelocity: -1
    boundsBehavior: Flickable.StopAtBounds
    interactive: pictures.length > 1 && !isZoomed
    model: pictures.length
    cacheBuffer: width > 0 ? width : 0
    onCurrentIndexChanged: if (isReady) turned(currentIndex)
    Component.onCompleted: begin()

    delegate: ZoomedPicture {
        required property int index
        readonly property string address: picture.address

        width: pages.width
        height: pages.height
        visible: Math.abs(x - pages.contentX) < width - 1       // at rest the others would peek in from beside the pages
        picture: pages.pictures[index]
        seenSize: index === pages.start ? pages.seenSize : Qt.size(0, 0)
        onAddressChanged: zoom = 1          // the one before was deleted: another has its place
    }
}
