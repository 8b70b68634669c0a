import QtQuick
import Kolta.Ui

// A row of the hub that begins with an emoji and leads on.
PersonRow {
    id: tile

    property alias emoji: sign.emoji
    property alias line: line.text
    property alias lineColor: line.color
    property bool isLineBold: false

    width: parent ? parent.width : 0
    height: 56
    sidePadding: 20
    avatarSize: 36
    avatar { name: ""; letterColor: "transparent"; color: "transparent" }
    Accessible.description: line.text
    onAvatar: AppleEmoji {
        id: sign
        anchors.centerIn: parent
        width: 26
        height: 26
    }
    below: RichText {
        id: line
        width: parent.width
        color: Theme.textSecondaryColor
        font { pixelSize: 13; weight: tile.isLineBold ? 700 : 400 }
        maximumLineCount: 1
    }

    ProfileChevron {}
}
