import QtQuick
import Kolta.Ui
import Kolta.Screens

// The stickers of the open pack.
FocusScope {
    id: stickers

    required property StickerShelf packs

    HoneycombLoader {
        anchors.centerIn: parent
        visible: !stickers.packs.hasStickers
        strokeWidth: 2
    }
    Label {
        objectName: "packIsEmpty"
        anchors.centerIn: parent
        width: parent.width - 32
        visible: stickers.packs.hasStickers && grid.count === 0
        text: Texts.packIsEmpty
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    TileGrid {
        id: grid
        objectName: "stickerGrid"
        anchors.fill: parent
        focus: true
        topMargin: 4
        leftMargin: 4
        rightMargin: 4
        columns: 5
        gap: 2
        model: stickers.packs.stickers
        delegate: StickerTile {
            required property int index
            required property var modelData

            objectName: "stickerTile" + index
            width: grid.side
            height: grid.side
            look: modelData
            ground: Theme.cardColor
            onClicked: stickers.packs.choose(index)
        }
    }
}
