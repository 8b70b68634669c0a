import QtQuick
import Kolta.Ui

// One page of the picker.
Flickable {
    id: page

    property alias emojis: grid.emojis
    property alias isByFont: grid.isByFont
    property color cellColor: Theme.selectedColor
    property real emojiSize: 28
    property int fixedColumns: 0            // 0 = as many as have room
    property int chosen: -1                 // by the keyboard
    readonly property int columns: grid.columns
    signal picked(string emoji)

    function step(by) {
        const last = emojis.length - 1
        const next = chosen < 0 ? 0 : chosen + by
        if (next >= 0 && next <= last)
            chosen = next
        else if (by > 1 && Math.floor(chosen / columns) < Math.floor(last / columns))
            chosen = last                   // the row below is shorter
        const cell = grid.cellRect(Math.max(0, chosen))
        contentY = Math.max(cell.bottom + 8 - height, Math.min(contentY, cell.y))
    }
    function askForTone(index) {
        const tones = index < 0 ? [] : EmojiSet.tones(emojis[index])
        if (tones.length > 0)
            choice.openAt(tones, grid.mapToItem(null, grid.cellRect(index)))
        return tones.length > 0
    }

    contentHeight: grid.height + 8
    boundsBehavior: Flickable.StopAtBounds
    flickableDirection: Flickable.VerticalFlick
    pixelAligned: true
    clip: true
    Accessible.role: Accessible.List
    Accessible.name: chosen < 0 ? "" : EmojiSet.name(emojis[chosen])

    ScrollBar {
        target: page
    }
    Rectangle {
        readonly property int index: area.containsMouse && !page.moving ? area.index : page.chosen
        readonly property real side: grid.width / grid.columns

        visible: index >= 0 && index < page.emojis.length
        x: grid.x + index % grid.columns * side + 1
        y: grid.y + Math.floor(index / grid.columns) * side + 1
        width: side - 2
        height: side - 2
        radius: 8
        color: page.cellColor
    }
    EmojiGrid {
        id: grid
        x: 4
        y: 4
        width: page.width - 8
        height: implicitHeight
        columns: page.fixedColumns > 0 ? page.fixedColumns : Math.ceil(width / (page.emojiSize + 18))
        pictureSize: page.emojiSize + 4
        visibleTop: page.contentY - y
        visibleHeight: page.height
    }
    MouseArea {
        id: area

        readonly property int index: containsMouse ? grid.indexAt(mouseX, mouseY) : -1

        anchors.fill: grid
        hoverEnabled: true
        acceptedButtons: Qt.LeftButton | Qt.RightButton
        onClicked: event => {
            const index = grid.indexAt(event.x, event.y)
            if (event.button === Qt.RightButton)
                page.askForTone(index)
            else if (index >= 0)
                page.picked(page.emojis[index])
        }
        onPressAndHold: event => event.accepted = page.askForTone(grid.indexAt(event.x, event.y))     // else it is a click
    }
    EmojiToneChoice {
        id: choice
        onPicked: emoji => page.picked(emoji)
    }
}
