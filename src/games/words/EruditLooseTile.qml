import QtQuick
import Kolta.Ui

// One of the user's letters, on the rack or on the board: it can be clicked, and carried elsewhere.
Pressable {
    id: loose

    required property int index
    required property var record
    required property EruditCarriedTile carrier
    property bool canDrag: false
    readonly property bool isCarried: carrier.index === index
    readonly property alias tile: tile

    width: tile.width
    height: tile.height
    hasVeil: false
    activeFocusOnTab: false                 // the rack and the board have the keys
    cursorShape: isCarried ? Qt.ClosedHandCursor : canDrag ? Qt.OpenHandCursor : Qt.ArrowCursor
    Accessible.role: Accessible.Button
    Accessible.name: record.letter
    onRecordChanged: if (isCarried && record.letter !== carrier.letter) carrier.letGo(false)       // the rack was dealt anew
    Component.onDestruction: if (drag.active) carrier.letGo(false)

    EruditTileView {
        id: tile
        visible: !loose.isCarried
        letter: loose.record.letter
        value: loose.record.value
    }
    DragHandler {
        id: drag

        property bool isCancelled: false

        target: null
        enabled: loose.canDrag
        dragThreshold: 4
        onCentroidChanged: if (active) loose.carrier.follow(centroid.scenePosition)
        onCanceled: isCancelled = active                    // Qt also says so after every release
        onActiveChanged: {
            if (!active)
                return loose.carrier.letGo(!isCancelled && loose.visible)
            isCancelled = false
            loose.carrier.follow(centroid.scenePosition)
            loose.carrier.lift(loose.index, loose.record, tile.size)
        }
    }
}
