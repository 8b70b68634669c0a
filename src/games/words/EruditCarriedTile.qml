import QtQuick
import Kolta.Ui

// The tile that follows the pointer while a letter is dragged.
EruditTileView {
    property int index: -1                  // of the letter
    property point place                    // of the pointer, in the parent
    readonly property bool isCarried: index >= 0
    signal dropped(int index, point point)

    function lift(letterIndex, record, tileSize) {
        letter = record.letter
        value = record.value
        square = lifted = record.isLaid
        elevated = !record.isLaid
        size = tileSize * (record.isLaid ? 1.2 : 1.3)
        index = letterIndex
    }
    function follow(scenePosition) { place = parent.mapFromItem(null, scenePosition) }
    function letGo(isDropped) {
        const carried = index
        index = -1
        if (isDropped && carried >= 0)
            dropped(carried, place)
    }

    objectName: "eruditCarriedTile"
    x: place.x - width / 2
    y: place.y - height / 2
    visible: isCarried
}
