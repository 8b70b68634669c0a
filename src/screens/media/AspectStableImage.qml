import QtQuick
import Kolta.Ui
import Kolta.Screens

// A picture over the whole width that keeps its height while it loads.
Item {
    id: stable

    property alias url: shape.url
    property alias knownRatio: shape.knownRatio         // width / height; 0 = nobody knows it
    property alias fallbackRatio: shape.fallbackRatio
    property alias ratio: shape.ratio
    property Component placeholder                      // while it loads, and when it can't be had
    property bool isPressable: false
    signal pressed()

    implicitHeight: width / ratio

    PictureShape {
        id: shape
    }
    Loader {
        anchors.fill: parent
        active: picture.status !== Image.Ready
        sourceComponent: stable.placeholder
    }
    CachedImage {
        id: picture
        anchors.fill: parent
        url: stable.url
        cacheKey: stable.url
        sourceSize: Qt.size(width, height)
    }
    Loader {
        anchors.fill: parent
        active: stable.isPressable
        sourceComponent: MouseArea {
            cursorShape: Qt.PointingHandCursor
            onClicked: stable.pressed()
        }
    }
}
