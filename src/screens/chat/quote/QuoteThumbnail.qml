import QtQuick
import Kolta.Ui
import Kolta.Screens

// The small picture beside a quoted message.
Rectangle {
    id: thumbnail

    property quotePreview preview
    property real size: 32

    width: size
    height: size
    radius: preview.isRound ? size / 2 : 6
    color: Theme.cardColor

    CachedImage {
        anchors.fill: parent
        url: thumbnail.preview.isFilmItself ? "" : thumbnail.preview.thumbnailUrl
        cacheKey: thumbnail.preview.thumbnailKey
        roundness: 2 * thumbnail.radius / thumbnail.size
        sourceSize: Qt.size(width, height)
    }
    Icon {
        anchors.centerIn: parent
        visible: thumbnail.preview.isVideo
        name: "play_arrow"
        size: thumbnail.size / 2
        color: "white"
    }
}
