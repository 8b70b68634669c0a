import QtQuick
import Kolta.Ui
import Kolta.Screens

// A picture or a film of the gallery.
Item {
    id: page

    property mediaTile medium
    property WatchedFilm film               // null while another film plays; its picture lies over the page
    readonly property bool isZoomed: picture.item !== null && picture.item.isZoomed

    Loader {
        id: picture
        anchors.fill: parent
        active: !page.medium.isVideo
        sourceComponent: ZoomedPicture {
            picture: page.medium
            isEnlarged: true
            mostCovering: 4
            loader.size: 24
            loader.strokeWidth: 2
        }
    }
    Loader {
        anchors.fill: parent
        active: page.medium.isVideo
        sourceComponent: Item {
            readonly property bool isReady: page.film !== null && page.film.isReady

            CachedImage {
                anchors.fill: parent
                visible: page.film === null || (page.film.hasPicture && !page.film.isDrawn)
                url: page.medium.url
                cacheKey: page.medium.cacheKey
                kind: "whole"
                fillMode: Image.PreserveAspectFit
                sourceSize: Qt.size(width, height)
            }
            HoneycombLoader {
                anchors.centerIn: parent
                visible: !parent.isReady
                size: 24
                strokeWidth: 2
                colors: ["white", "white"]
            }
        }
    }
}
