import QtQuick
import Kolta.Ui

// What the last message brought, in front of its words: a small picture or an icon.
Item {
    id: mark

    property var look                       // of the chat
    readonly property bool hasPicture: look.thumbnailUrl !== ""

    implicitWidth: hasPicture ? 24 : look.mediaIcon !== "" ? 19 : 0         // with the gap behind it
    implicitHeight: 19
    visible: implicitWidth > 0

    Icon {
        anchors.verticalCenter: parent.verticalCenter
        visible: !mark.hasPicture
        name: mark.look.mediaIcon
        size: 16
        color: Theme.textSecondaryColor
    }
    Rectangle {
        width: 19
        height: 19
        radius: 4
        visible: mark.hasPicture
        color: Theme.cardColor

        CachedImage {
            anchors.fill: parent
            url: mark.look.thumbnailUrl
            cacheKey: mark.look.thumbnailKey
            roundness: 8 / 19
            sourceSize: Qt.size(60, 60)
        }
        Icon {
            anchors.centerIn: parent
            visible: mark.look.isVideo
            name: "play_arrow"
            size: 13
            color: "white"
            style: Text.Outline
            styleColor: Qt.alpha("black", 0.3)
        }
    }
}
