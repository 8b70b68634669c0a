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
        url: map.url
        cacheKey: map.url
        kind: "whole"
        sourceSize: map.pixels
        onStatusChanged: if (status === Image.Ready) shown.url = url
        onSourceChanged: if (status === Image.Ready) shown.url = url        // it was in memory
    }
    RoundedImage {
        id: shown
        objectName: "mapPicture"
        anchors.fill: parent
        visible: status === Image.Ready && !map.hasFailed
        cacheKey: url
        kind: "whole"
        sourceSize: map.pixels
        corners: Qt.vector4d(map.topRadius, map.topRadius, 0, 0)
    }
}
