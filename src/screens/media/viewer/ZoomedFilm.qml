import QtQuick
import Kolta.Ui
import Kolta.Screens

// A film as large as its place allows, and up to four times larger.
Flickable {
    id: view

    required property WatchedFilm film
    property mediaTile still
    property Item seen: null
    property real zoom: 1
    readonly property bool isZoomed: zoom > 1

    function zoomBy(factor, point) {
        const next = Math.max(1, Math.min(zoom * factor, 4)), growth = next / zoom
        const right = (contentX + point.x) * growth - point.x, down = (contentY + point.y) * growth - point.y
        zoom = next
        contentX = Math.max(0, Math.min(right, contentWidth - width))
        contentY = Math.max(0, Math.min(down, contentHeight - height))
    }

    contentWidth: width * zoom
    contentHeight: height * zoom
    interactive: isZoomed
    boundsBehavior: Flickable.StopAtBounds

    FilmPicture {
        width: view.contentWidth
        height: view.contentHeight
        film: view.film
        still: view.still
        seen: view.seen
    }
    ZoomGestures {
        parent: view
        enabled: view.film.isReady
        onZoomed: (factor, place) => view.zoomBy(factor, place)
    }
}
