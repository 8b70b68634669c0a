import QtQuick
import Kolta.Ui
import Kolta.Screens

// The album's photos and videos in three columns, with the camera in the corner.
GridView {
    id: grid

    required property MediaPicker picker
    readonly property real side: (width - 24 - 8) / 3
    readonly property bool hasAlbum: picker.state === MediaPicker.Grid
    signal cameraPressed()

    objectName: "assetGrid"
    leftMargin: 12
    rightMargin: 8                          // the last gap is beside it
    bottomMargin: picker.selected.length > 0 ? 4 : 8        // and the last gap
    clip: true
    cellWidth: side + 4
    cellHeight: side + 4
    cacheBuffer: 400
    boundsBehavior: Flickable.StopAtBounds
    model: picker.assets
    onContentYChanged: if (atEnd()) scrolled.restart()
    onHasAlbumChanged: if (hasAlbum) positionViewAtBeginning()      // or the next album is seen from where the last one was

    function atEnd() { return contentY >= originY + contentHeight + bottomMargin - height - 200 }
    function reveal(tile) {                 // of the header, which may be higher than the grid
        const top = tile.mapToItem(contentItem, 0, 0).y
        contentY = Math.min(top, Math.max(contentY, top + tile.height - height))
    }

    header: Item {
        width: 3 * grid.cellWidth
        height: 2 * grid.cellHeight

        CameraTile {
            id: cameraTile
            width: grid.side
            height: 2 * grid.side + 4
            camera: grid.picker.camera
            onActiveFocusChanged: if (activeFocus) grid.reveal(cameraTile)
            onClicked: grid.cameraPressed()
        }
        Repeater {
            model: grid.picker.assets.first
            AssetTileView {
                id: firstTile

                required property int index
                required property assetTile modelData

                x: grid.cellWidth * (1 + index % 2)
                y: grid.cellHeight * Math.floor(index / 2)
                width: grid.side
                height: grid.side
                picker: grid.picker
                tile: modelData
                onReached: grid.reveal(firstTile)
            }
        }
    }
    delegate: AssetTileView {
        required property int index

        width: grid.side
        height: grid.side
        picker: grid.picker
        onReached: {
            grid.currentIndex = index       // from there the arrow keys go on
            grid.positionViewAtIndex(index, GridView.Contain)
        }
    }

    Timer {
        id: scrolled
        interval: 100
        onTriggered: if (grid.atEnd()) grid.picker.loadMore()
    }
    ScrollBar { target: grid }
}
