import QtQuick
import Kolta.Ui

// A picture of the service, by its address, through the media cache. Set sourceSize: it is read no larger than that
// on the screen, however dense.
SteadyImage {
    property string url
    property string cacheKey                // the address's path, unless given
    // 0 to 1, where 1 is a circle: the picture is read as a square with such corners. For places that keep their size.
    property real roundness: 0
    property string kind: ""                // "file": the url is a path on this machine; "preview": a tiny picture in Base64;
                                            // "whole", "wholeFile" and "sticker": nothing is cut off it
    property bool isPaused: false           // for a moment, when it is asked for again
    // They change one after the other. It is asked for when all have: else it would be fetched twice, or be kept under the
    // key of another.
    readonly property var wanted: [url, cacheKey, roundness, kind]
    property var settled

    function settle() { settled = wanted }
    function askAgain() {
        isPaused = true
        isPaused = false
    }

    source: {
        const place = settled ?? wanted
        return url === "" || url !== place[0] || isPaused ? "" : "image://media/" + place.map(encodeURIComponent).join("/")
    }
    asynchronous: true
    fillMode: Image.PreserveAspectCrop
    Component.onCompleted: settle()
    onWantedChanged: if (settled) Qt.callLater(settle)
    onStatusChanged: {
        if (status === Image.Ready)
            RecentPictures.keep(this)
        else if (status === Image.Error && ["", "whole", "sticker"].includes(kind))
            RecentPictures.miss(this)
    }
}
