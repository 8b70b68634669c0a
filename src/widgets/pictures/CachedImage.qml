import QtQuick
import Kolta.Ui

// A picture of the service, by its address, through the media cache. Set sourceSize: it is read no larger than that
// on the screen, however dense.
Image {
    property string url
    property string cacheKey                // the address's path, unless given
    // 0 to 1, where 1 is a circle: the picture is read as a square with such corners. For places that keep their size.
    property real roundness: 0
    property string kind: ""                // "file": the url is a path on this machine; "preview": a tiny picture in Base64;
                                            // "whole", "wholeFile" and "sticker": nothing is cut off it
    property bool isPaused: false           // for a moment, when it is asked for again

    function askAgain() {
        isPaused = true
        isPaused = false
    }

    source: url === "" || isPaused ? "" : "image://media/" + [url, cacheKey, roundness, kind].map(encodeURIComponent).join("/")
    asynchronous: true
    fillMode: Image.PreserveAspectCrop
    onStatusChanged: {
        if (status === Image.Ready)
            RecentPictures.keep(this)
        else if (status === Image.Error && ["", "whole", "sticker"].includes(kind))
            RecentPictures.miss(this)
    }
}
