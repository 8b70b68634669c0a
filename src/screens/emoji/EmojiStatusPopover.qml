import QtQuick
import Kolta.Ui

// The choice of the own emoji status, below what was clicked for it.
Popup {
    id: popover

    required property rect anchor           // in the window
    readonly property real middle: anchor.x + anchor.width / 2
    readonly property real panelTop: anchor.y + anchor.height + 12
    readonly property real growth: 0.6 + 0.4 * (1 - Math.pow(1 - shown, 5))

    objectName: "emojiStatusPopover"
    style: Motion.popoverStyle
    isBeside: true

    Item {
        anchors.fill: parent
        opacity: popover.shown
        transform: Scale {
            origin.x: Math.max(0, Math.min((popover.middle - 16) / (popover.width - 32), 1)) * popover.width
            origin.y: Math.max(0, Math.min(popover.panelTop / popover.height, 1)) * popover.height
            xScale: popover.growth
            yScale: popover.growth
        }

        Rectangle {
            x: popover.middle - width / 2
            y: popover.panelTop - 10
            width: 8
            height: 8
            radius: 4
            color: panel.color
        }
        RoundedBox {
            id: panel
            x: Math.max(16, Math.min(popover.middle - width / 2, popover.width - 16 - width))
            y: popover.panelTop
            width: Math.min(420, popover.width - 32)
            height: Math.min(0.4 * popover.height, popover.height - popover.panelTop - 16)
            radius: 20
            color: Theme.menuColor
            shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.18)
            shadowOffset: 6
            shadowBlur: 24

            PointerShield { anchors.fill: parent }
            EmojiStatusPicker {
                anchors { fill: parent; topMargin: 4; bottomMargin: 8 }
                focus: true
                popup: popover
                onChosen: popover.close()
            }
        }
    }
}
