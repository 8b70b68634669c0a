import QtQuick

// A picture of the service, by its address, through the media cache. Set sourceSize: it is read no larger than that.
Image {
    property string url

    source: url === "" ? "" : "image://media/" + encodeURIComponent(url)
    asynchronous: true
    fillMode: Image.PreserveAspectCrop
}
