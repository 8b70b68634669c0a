import QtQuick
import Kolta.Ui

// A picture of a map. The one before stays while the next is on its way.
Item {
    id: map

    property string url
    property size pixels
    property real topRadius: 0
    readonly property bool hasFailed: next.status === Image.Error
    readonly property bool isUpToDate: shown.url === url || hasFailed

    // All maps have one path, so the whole address is the key. Two bindings would change one after the other, and in
    // between ask for one map under the key of another.
    function load(image, address) {
        if (image.url === address)
            return
        image.url = ""
        image.cacheKey = address
        image.url = address
    }

    Component.onCompleted: load(next, url)
    onUrlChanged: load(next, url)

    RoundedBox {
        anchors.fill: parent
        topLeftRadius: map.topRadius
        topRightRadius: map.topRadius
        color: Theme.cardColor

        Icon {
            objectName: "noMap"
            anchors.centerIn: parent
            visible: map.hasFailed
            name: "map"
            size: 40
            color: Theme.textSecondaryColor
        }
    }
    CachedImage {
        id: next
        visible: false
        kind: "whole"
        sourceSize: map.pixels
        onStatusChanged: if (status === Image.Ready) map.load(shown, url)
    }
    RoundedImage {
        id: shown
        objectName: "mapPicture"
        anchors.fill: parent
        visible: status === Image.Ready && !map.hasFailed
        kind: "whole"
        sourceSize: map.pixels
        corners: Qt.vector4d(map.topRadius, map.topRadius, 0, 0)
    }
}
