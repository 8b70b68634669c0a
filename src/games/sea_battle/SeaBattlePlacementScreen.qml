import QtQuick
import Kolta.Ui
import Kolta.Screens

// Where the user places a fleet. Without a game it is a preview, from which nothing is sent.
Page {
    id: page

    property var gameId: 0
    property var chatId: 0
    property int playerIndex: 0
    property bool neutralShips: true
    property bool acceptsNeutral: true
    readonly property color pen: Notebook.pen(playerIndex)
    readonly property bool givesWay: fleet.isSent && !isCovered

    objectName: "placementScreen"
    closesOnEscape: true
    onGivesWayChanged: if (givesWay) Qt.callLater(Navigator.replace, "SeaBattleBattleScreen", { gameId: gameId, chatId: chatId })

    FleetPlacement {
        id: fleet
        gameId: page.gameId
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
    }
    AppBar {
        id: appBar
        anchors { left: parent.left; right: parent.right; top: titleBar.bottom }
        title: Texts.fleetTitle
    }
    Label {
        id: hint
        objectName: "placementHint"
        anchors { left: parent.left; right: parent.right; margins: 16; top: appBar.bottom; topMargin: 0 }
        height: 36                          // of two lines: the board keeps its size
        text: fleet.isComplete ? Texts.fleetComplete : Texts.fleetHint
        color: Theme.textSecondaryColor
        font.pixelSize: 13
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
        wrapMode: Text.Wrap
    }
    Item {
        anchors { left: parent.left; right: parent.right; top: hint.bottom; bottom: foot.top; margins: 8 }

        PlacementBoard {
            id: board
            objectName: "placementBoard"
            anchors.centerIn: parent
            width: Math.floor(Math.min(parent.width, parent.height))
            height: width
            fleet: fleet
            pen: page.pen
            isDark: Theme.dark
            maximumZoom: 3
        }
        NotebookHands {
            board: board
            onDragStarted: place => board.beginDrag(place)
            onDragged: place => board.dragTo(place)
            onDragEnded: board.endDrag()
            Keys.onDeletePressed: fleet.remove()
        }
    }
    Column {
        id: foot
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 8 }
        width: Math.min(480, parent.width - 32)
        spacing: 8

        FleetTray {
            width: parent.width
            fleet: fleet
            pen: page.pen
        }
        NeutralShipChip {
            width: parent.width
            visible: page.neutralShips
            isOn: page.acceptsNeutral
            onClicked: page.acceptsNeutral = !page.acceptsNeutral
        }
        Item {
            width: parent.width
            height: actions.height

            Row {
                id: actions

                FleetAction {
                    objectName: "shuffleFleet"
                    icon: "casino"
                    label: Texts.fleetRandom
                    onClicked: fleet.shuffle()
                }
                FleetAction {
                    objectName: "turnShip"
                    enabled: fleet.hasSelection
                    icon: "rotate_right"
                    label: Texts.fleetTurn
                    onClicked: fleet.turn()
                }
                FleetAction {
                    objectName: "removeShip"
                    enabled: fleet.hasSelection
                    icon: "undo"
                    label: Texts.fleetRemove
                    onClicked: fleet.remove()
                }
            }
            GameButton {
                objectName: "fleetReady"
                anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                width: 112
                radius: height / 2
                text: Texts.fleetReady
                isAllowed: fleet.isComplete
                isBusy: fleet.isSending
                onClicked: page.gameId === 0 ? preview.open() : fleet.send(page.neutralShips && page.acceptsNeutral)
            }
        }
    }
    Dialog {
        id: preview
        objectName: "previewDialog"
        title: Texts.fleetPreviewTitle
        onAccepted: close()

        Label {
            width: parent.width
            text: Texts.fleetPreviewText
            color: Theme.textSecondaryColor
            font.pixelSize: 15
            wrapMode: Text.Wrap
            lineHeight: 1.2
        }
        actions: TextButton {
            objectName: "closePreview"
            text: Texts.fleetPreviewClose
            textColor: Theme.accentTextColor
            onClicked: preview.close()
        }
    }
}
