import QtQuick
import Kolta.Ui

// A game that is loaded: the players, the board, the rack or what stands in its place, and what opens over them.
Item {
    id: view

    required property EruditGame game
    readonly property var scene: game.table.scene
    readonly property Item panel: bar.sourceComponent === bottomPanel ? bar.item : null
    signal leaving()

    function goBack() {
        if (game.table.movesOpen)
            game.table.movesOpen = false
        else
            leaving()
    }
    function drop(index, point) {
        const isOver = item => item && item.contains(item.mapFromItem(view, point))
        const onBoard = board.area.mapFromItem(view, point)
        if (isOver(board))
            game.rack.dropOnBoard(index, onBoard)
        else if (isOver(panel))
            game.rack.dropOnPanel(index, onBoard, panel.rackRow.positionAt(panel.rackRow.mapFromItem(view, point).x))
    }

    EruditHeader {
        id: header
        width: parent.width
        scene: view.scene
        onBackPressed: view.goBack()
    }
    Rectangle {
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom }
        color: EruditColors.board
        clip: true

        EruditBoardView {
            id: board
            anchors { left: parent.left; right: parent.right; top: parent.top; bottom: bar.top }
            enabled: !view.game.table.movesOpen
            game: view.game
            carrier: carried
            onLaidByKey: view.panel.rackRow.forceActiveFocus()
        }
        Loader {
            id: bar
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            sourceComponent: view.scene.isSpectator ? spectatorBar : view.scene.isGathering ? gatheringBanner : bottomPanel
        }
        EruditMovesPanel {
            width: parent.width
            height: parent.height - 88
            table: view.game.table
        }
    }
    Repeater {
        model: view.game.rack.flights

        EruditTileFlight {
            required property int index
            required property var modelData

            letter: modelData.letter
            value: modelData.value
            delay: 110 * index
            from: view.panel ? view.mapFromItem(view.panel.rackRow, view.panel.rackRow.slotRect(modelData.position)) : to
            to: view.mapFromItem(board.area, view.game.rack.layout.tileRect(modelData.row, modelData.column))
            onEnded: {
                visible = false
                view.game.rack.land(modelData.letterIndex)
            }
        }
    }
    EruditCarriedTile {
        id: carried
        onDropped: (index, point) => view.drop(index, point)
    }
    EruditEdgeFling {
        width: 22
        height: parent.height
        isInOtherUse: carried.isCarried || board.isPanned
        onFlung: view.goBack()
    }
    EruditEdgeFling {
        x: parent.width - width
        width: 24
        height: parent.height
        direction: -1
        isInOtherUse: carried.isCarried || board.isPanned
        onFlung: view.leaving()
    }

    Component {
        id: spectatorBar
        EruditSpectatorBar {
            text: view.scene.spectatorLine
            onLeaving: view.leaving()
        }
    }
    Component {
        id: gatheringBanner
        EruditGatheringBanner {
            scene: view.scene
            onCancelWanted: cancelQuestion.open()
        }
    }
    Component {
        id: bottomPanel
        EruditBottomPanel {
            game: view.game
            carrier: carried
            onMenuWanted: menu.open()
            onPlayWanted: wordQuestion.open()
            onPickedByKey: board.forceActiveFocus()
        }
    }

    Connections {
        target: view.game.rack
        function onBlankAsked() { blankQuestion.open() }
    }
    PopupLoader {
        id: blankQuestion
        sourceComponent: EruditBlankSheet {
            letters: view.game.rack.alphabet
            onChosen: letter => view.game.rack.chooseBlank(letter)
        }
    }
    PopupLoader {
        id: wordQuestion
        sourceComponent: EruditWordConfirmDialog { game: view.game }
    }
    PopupLoader {
        id: menu
        sourceComponent: EruditMenu {
            game: view.game
            onDictionaryWanted: dictionary.open()
            onSurrenderWanted: surrenderQuestion.open()
        }
    }
    PopupLoader {
        id: dictionary
        sourceComponent: EruditDictionarySheet {}
    }
    PopupLoader {
        id: surrenderQuestion
        sourceComponent: ConfirmDialog {
            title: Texts.eruditSurrenderQuestion
            cancelText: Texts.eruditSurrenderNo
            confirmText: Texts.eruditSurrenderYes
            isDanger: true
            onAccepted: view.game.moves.surrender()
        }
    }
    PopupLoader {
        id: cancelQuestion
        sourceComponent: ConfirmDialog {
            title: Texts.eruditCancelQuestion
            message: Texts.eruditCancelMeans
            cancelText: Texts.eruditCancelNo
            confirmText: Texts.gameCancel
            isDanger: true
            onAccepted: view.game.moves.cancelGathering()
        }
    }
}
