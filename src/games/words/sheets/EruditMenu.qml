import QtQuick
import Kolta.Ui

// What can be done in a word game besides laying a word.
GameSheet {
    id: sheet

    required property EruditGame game
    readonly property var scene: game.table.scene
    signal dictionaryWanted()
    signal surrenderWanted()

    objectName: "eruditMenu"
    color: Theme.surfaceColor

    Item { width: 1; height: 12 }
    EruditLine {
        objectName: "eruditBalance"
        width: parent.width
        height: 28
        visible: text !== ""
        text: sheet.scene.balanceLine
        size: 15
    }
    EruditMenuRow {
        objectName: "eruditExchangeRow"
        enabled: sheet.scene.canExchange
        color: EruditColors.exchangeRow
        icon: "swap_horiz"
        title: Texts.eruditExchange
        note: sheet.scene.exchangeNote
        onClicked: sheet.game.rack.beginExchange()
    }
    EruditMenuRow {
        objectName: "eruditHistoryRow"
        color: EruditColors.historyRow
        icon: "receipt_long"
        title: Texts.eruditHistory
        onClicked: sheet.game.table.movesOpen = true
    }
    EruditMenuRow {
        objectName: "eruditHintRow"
        enabled: sheet.game.hints.canAsk
        color: EruditColors.hintRow
        icon: "lightbulb"
        title: Texts.eruditHint
        note: sheet.game.hints.note
        onClicked: sheet.game.hints.ask()
    }
    EruditMenuRow {
        objectName: "eruditDictionaryRow"
        color: EruditColors.dictionaryRow
        icon: "menu_book"
        title: Texts.eruditDictionary
        onClicked: sheet.dictionaryWanted()
    }
    EruditMenuRow {
        objectName: "eruditSoundRow"
        color: EruditColors.soundRow
        icon: sheet.game.isMuted ? "volume_up" : "volume_off"
        title: sheet.game.isMuted ? Texts.eruditUnmute : Texts.eruditMute
        onClicked: sheet.game.toggleSound()
    }
    EruditMenuRow {
        objectName: "eruditPassRow"
        enabled: sheet.scene.canAct
        color: EruditColors.passRow
        icon: "skip_next"
        title: Texts.eruditPass
        onClicked: sheet.game.moves.pass()
    }
    EruditMenuRow {
        objectName: "eruditSurrenderRow"
        visible: sheet.scene.canSurrender
        color: EruditColors.bad
        icon: "exit_to_app"
        title: Texts.eruditLeave
        onClicked: sheet.surrenderWanted()
    }
    TextButton {
        objectName: "eruditCloseMenu"
        anchors.horizontalCenter: parent.horizontalCenter
        text: Texts.eruditClose
        onClicked: sheet.close()
    }
}
