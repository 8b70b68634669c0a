import QtQuick
import Kolta.Ui

// The rack, a line on what is laid, and the buttons.
Rectangle {
    id: panel

    required property EruditGame game
    required property EruditCarriedTile carrier
    readonly property EruditRackRow rackRow: rackRow
    readonly property real contentWidth: Math.min(width, 620)
    signal menuWanted()
    signal playWanted()
    signal pickedByKey()

    implicitHeight: buttons.y + buttons.height + 8
    color: EruditColors.panel

    EruditRackRow {
        id: rackRow
        anchors.horizontalCenter: parent.horizontalCenter
        y: 6
        enabled: !panel.game.table.movesOpen
        tileSize: Math.min((panel.contentWidth - 12) / 7 - 4, 58)
        rack: panel.game.rack
        carrier: panel.carrier
        onPickedByKey: panel.pickedByKey()
    }
    Item {
        id: line
        x: 12
        y: Math.round(rackRow.y + rackRow.height + 6)
        width: parent.width - 24
        height: 22

        EruditLine {
            objectName: "eruditStatus"
            anchors.fill: parent
            visible: !hintBar.visible
            text: panel.game.statusLine
            smallestSize: 8
            color: panel.game.rack.breaksRule ? EruditColors.badText : EruditColors.statusText
        }
        EruditHintBar {
            id: hintBar
            anchors.fill: parent
            visible: hints.isOnBoard
            hints: panel.game.hints
        }
    }
    Item {
        id: buttons
        anchors.horizontalCenter: parent.horizontalCenter
        y: line.y + line.height + 6
        width: panel.contentWidth - 20
        height: 48

        SideButton {
            objectName: "eruditMenuButton"
            icon: "menu"
            label: Texts.eruditMenu
            onClicked: panel.menuWanted()
        }
        EruditButton {
            objectName: "eruditMainButton"
            anchors { fill: parent; leftMargin: 56; rightMargin: 56 }
            enabled: panel.game.canPressMain
            text: panel.game.mainLabel
            onClicked: panel.game.rack.isExchanging ? panel.game.moves.exchange() : panel.playWanted()
        }
        SideButton {
            readonly property var rack: panel.game.rack
            readonly property var use: rack.isExchanging ? { icon: "close", label: Texts.eruditEndExchange, act: () => rack.endExchange() }
                                     : rack.hasLaid ? { icon: "undo", label: Texts.eruditTakeBack, act: () => rack.takeAllBack() }
                                     : { icon: "autorenew", label: Texts.eruditShuffle, act: () => rack.shuffle() }

            objectName: "eruditThirdButton"
            anchors.right: parent.right
            enabled: panel.game.canArrange
            icon: use.icon
            label: use.label
            onClicked: use.act()
        }
    }

    component SideButton: IconButton {
        width: 48
        height: 48
        iconSize: 28
        color: EruditColors.greenSign
    }
}
