import QtQuick
import Kolta.Ui
import Kolta.Screens

// What the last message brought, in front of its words: a small picture or an icon.
Item {
    id: mark

    required property ShownChat chat
    readonly property bool hasPicture: chat.thumbnailUrl !== ""

    implicitWidth: hasPicture ? 24 : chat.mediaIcon !== "" ? 19 : 0         // with the gap behind it
    implicitHeight: 19
    visible: implicitWidth > 0

    OutlinedIcon {
        anchors.verticalCenter: parent.verticalCenter
        visible: !mark.hasPicture
        name: mark.chat.mediaIcon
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
            url: mark.chat.thumbnailUrl
            cacheKey: mark.chat.thumbnailKey
            roundness: 8 / 19
            sourceSize: Qt.size(60, 60)
        }
        Icon {
            anchors.centerIn: parent
            visible: mark.chat.isVideo
            name: "play_arrow"
            size: 13
            color: "white"
            style: Text.Outline
            styleColor: Qt.alpha("black", 0.3)
        }
    }
}
