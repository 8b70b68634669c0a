import QtQuick
import Kolta.Ui
import Kolta.Screens

// One picture as large as it is or as its place allows. The wheel and two fingers make it larger; only then are all of its
// pixels read, as those of a photo take much memory.
Flickable {
    id: view

    property mediaTile picture
    property size seenSize                  // in which it was just seen: it stands for itself until it is read anew
    readonly property bool wasSeenWhole: seenSize.width > 0 && picture.shape.height > 0
                                         && Math.abs(seenSize.width / seenSize.height * picture.shape.height / picture.shape.width - 1) < 0.02
    property bool isLocalLost: false        // the file on this machine can't be shown, but the service has a copy
    readonly property bool isLocal: picture.localPath !== "" && !isLocalLost
    property alias url: image.url           // these two in place of `picture`
    property alias cacheKey: image.cacheKey
    property real leastZoom: 1
    property bool tellsFailure: true
    property real zoom: 1                   // times the smallest
    property bool isEnlarged: false         // a small one fills its place, too
    property real mostCovering: 3           // times as large as what covers its place
    property alias loader: loader
    readonly property bool isZoomed: zoom > 1
    readonly property real contained: Math.min(width / image.implicitWidth, height / image.implicitHeight)
    readonly property real smallest: isEnlarged ? contained : Math.min(contained, 1 / Screen.devicePixelRatio)
    property real mostZoom: Math.max(1, mostCovering * Math.max(width / image.implicitWidth, height / image.implicitHeight) / smallest)
    readonly property bool isReady: image.status === Image.Ready
    readonly property bool hasFailed: image.status === Image.Error || url === ""

    function zoomBy(factor, point) {
        if (!isReady)
            return
        const next = Math.max(leastZoom, Math.min(zoom * factor, mostZoom))
        const right = (contentX + point.x - image.x) / image.width
        const down = (contentY + point.y - image.y) / image.height
        zoom = next
        contentX = Math.max(0, Math.min(right * image.width + image.x - point.x, contentWidth - width))
        contentY = Math.max(0, Math.min(down * image.height + image.y - point.y, contentHeight - height))
    }

    onPictureChanged: isLocalLost = false
    contentWidth: Math.max(width, image.width)
    contentHeight: Math.max(height, image.height)
    interactive: isZoomed
    boundsBehavior: Flickable.StopAtBounds

    CachedImage {
        id: image
        objectName: "viewedPicture"
        x: (view.contentWidth - width) / 2
        y: (view.contentHeight - height) / 2
        width: view.isReady ? implicitWidth * view.smallest * view.zoom : 0
        height: view.isReady ? implicitHeight * view.smallest * view.zoom : 0
        url: view.isLocal ? view.picture.localPath : view.picture.url
        kind: view.isLocal ? "wholeFile" : "whole"
        cacheKey: view.isLocal ? "" : view.picture.cacheKey
        sourceSize: Qt.size(Screen.width, Screen.height)
        fillMode: Image.Stretch
        mipmap: true
        onStatusChanged: if (status === Image.Error && view.isLocal && view.picture.address !== "") view.isLocalLost = true

        Loader {
            readonly property bool isReduced: image.implicitWidth > Screen.width - 1 || image.implicitHeight > Screen.height - 1
            anchors.fill: parent
            active: view.isZoomed && isReduced
            sourceComponent: CachedImage {
                objectName: "sharpPicture"
                url: image.url
                kind: image.kind
                cacheKey: image.cacheKey
                sourceSize: Qt.size(4096 / Screen.devicePixelRatio, 4096 / Screen.devicePixelRatio)
                fillMode: Image.Stretch
                mipmap: true
            }
        }
        Loader {
            anchors.fill: parent
            active: view.picture.moves && view.isReady && !Theme.lite
            sourceComponent: MovingPicture {
                objectName: "movingWholePicture"
                url: view.picture.url
                cacheKey: view.picture.cacheKey
                localPath: view.isLocal ? view.picture.localPath : ""
            }
        }
    }
    Loader {
        parent: view
        anchors.centerIn: parent
        active: view.wasSeenWhole && !view.isReady
        sourceComponent: CachedImage {
            readonly property size shape: view.picture.shape
            readonly property real growth: Math.min(view.width / shape.width, view.height / shape.height, 1 / Screen.devicePixelRatio)
            width: shape.width * growth
            height: shape.height * growth
            url: image.url
            kind: view.isLocal ? "file" : ""
            cacheKey: image.cacheKey
            sourceSize: view.seenSize
        }
    }
    HoneycombLoader {
        id: loader
        objectName: "pictureArrives"
        parent: view
        anchors.centerIn: parent
        visible: image.status === Image.Loading
        size: 36
        colors: ["white", "white"]
        progress: arriving.item && arriving.item.progress > 0 ? arriving.item.progress : null
    }
    Loader {
        id: arriving
        active: loader.visible && image.cacheKey !== ""
        sourceComponent: ArrivingPicture {
            url: image.url
            cacheKey: image.cacheKey
        }
    }
    Column {
        parent: view
        anchors.centerIn: parent
        visible: view.tellsFailure && image.status === Image.Error
        spacing: 12

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "error_outline"
            size: 48
            color: "white"
        }
        Label {
            text: Texts.failedToLoadPicture
            color: "white"
        }
    }
    ZoomGestures {
        parent: view
        onZoomed: (factor, place) => view.zoomBy(factor, place)
    }
}
