import QtQuick
import Kolta.Ui

// Shows what it holds up to four times as large: by the wheel, two fingers, or the keys + and −. A drag moves it then.
Item {
    id: view

    property real zoom: 1
    property real restingZoom: 1            // follows once the hand has stopped
    readonly property alias area: area      // as large as the view, before the zoom
    readonly property bool isPanned: pan.active
    default property alias content: area.data

    function moveTo(x, y) {
        area.x = Math.max(width * (1 - zoom), Math.min(0, x))
        area.y = Math.max(height * (1 - zoom), Math.min(0, y))
    }
    function zoomBy(factor, around) {
        const before = zoom
        zoom = Math.max(1, Math.min(4, zoom * factor))
        moveTo(around.x - (around.x - area.x) * zoom / before, around.y - (around.y - area.y) * zoom / before)
        resting.restart()
    }
    function reveal(item) {
        const place = mapFromItem(item, 0, 0, item.width, item.height)
        moveTo(area.x + Math.max(0, -place.left) - Math.max(0, place.right - width),
               area.y + Math.max(0, -place.top) - Math.max(0, place.bottom - height))
    }

    clip: zoom > 1
    onWidthChanged: moveTo(area.x, area.y)
    onHeightChanged: moveTo(area.x, area.y)
    Keys.onPressed: event => {
        event.accepted = [Qt.Key_Plus, Qt.Key_Equal, Qt.Key_Minus].includes(event.key)
        if (event.accepted)
            zoomBy(event.key === Qt.Key_Minus ? 1 / 1.25 : 1.25, Qt.point(width / 2, height / 2))
    }

    Item {
        id: area
        width: view.width
        height: view.height
        scale: view.zoom
        transformOrigin: Item.TopLeft
    }
    Timer {
        id: resting
        interval: 150
        onTriggered: view.restingZoom = view.zoom
    }
    ZoomGestures {
        onZoomed: (factor, place) => view.zoomBy(factor, place)
    }
    DragHandler {
        id: pan

        property point start

        target: null
        enabled: view.zoom > 1
        grabPermissions: PointerHandler.CanTakeOverFromItems | PointerHandler.ApprovesTakeOverByAnything
        onActiveChanged: start = Qt.point(area.x, area.y)
        onTranslationChanged: if (active) view.moveTo(start.x + activeTranslation.x, start.y + activeTranslation.y)
    }
}
