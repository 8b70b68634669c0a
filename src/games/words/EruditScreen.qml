import QtQuick
import Kolta.Ui

// The page of one word game. A negative `gameId` is the demo.
Page {
    id: screen

    property alias gameId: game.gameId
    property alias chatId: game.chatId
    property alias myUserId: game.myUserId
    property alias spectator: game.spectator

    readonly property bool isNight: true
    readonly property EruditGame game: game
    readonly property var scene: game.table.scene
    property bool finaleHidden: false
    readonly property bool hasFinale: scene.isFinished && !finaleHidden
    readonly property bool hasMovesInFront: game.table.movesOpen && !hasFinale
    property var waitingStep: null

    // The navigator acts on the page in front, and a call may have come over this one since the service was asked.
    function inFront(step) {
        if (isCovered)
            waitingStep = step
        else
            step()
    }
    function leave() {
        if (!isCovered)
            Navigator.pop()
    }
    function giveWayTo(gameId, chatId, isSeaBattle) {
        if (!isSeaBattle)
            return Navigator.replace("EruditScreen", { gameId, chatId, myUserId })
        Navigator.pop()
        GameEntries.openSeaBattle(chatId, gameId)
    }

    objectName: "eruditScreen"
    color: EruditColors.header
    closesOnEscape: !hasMovesInFront
    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_Escape && hasMovesInFront
        if (event.accepted)
            game.table.movesOpen = false
    }
    onIsCoveredChanged: {
        if (isCovered || !waitingStep)
            return
        Qt.callLater(inFront, waitingStep)
        waitingStep = null
    }

    EruditGame {
        id: game
        objectName: "eruditGame"
        isSeen: screen.visible && !Attendance.isBehindLock
                && screen.Window.visibility !== Window.Hidden && screen.Window.visibility !== Window.Minimized
    }
    Connections {
        target: game.moves
        function onCancelled() { screen.inFront(screen.leave) }
        function onNextGameFound(gameId, chatId, isSeaBattle) {
            screen.inFront(() => screen.giveWayTo(gameId, chatId, isSeaBattle))
        }
    }
    Item {
        anchors.fill: parent
        visible: !screen.scene.isLoaded

        HoneycombLoader {
            anchors.centerIn: parent
            visible: game.table.error === ""
            size: 36
            colors: ["white", "white"]
            trackColor: Qt.alpha("white", 0.2)
        }
        Label {
            objectName: "eruditError"
            anchors { fill: parent; margins: 32 }
            text: game.table.error
            color: "white"
            font.pixelSize: 15
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
        }
        IconButton {
            objectName: "backButton"
            x: 4
            y: titleBar.height + 8
            icon: "arrow_back"
            color: "white"
            label: Texts.eruditBack
            onClicked: screen.leave()
        }
    }
    Loader {
        anchors.fill: parent
        active: screen.scene.isLoaded
        enabled: !screen.hasFinale
        sourceComponent: EruditPlayView {
            game: screen.game
            onLeaving: screen.leave()
        }
    }
    Loader {
        anchors.fill: parent
        active: screen.hasFinale
        sourceComponent: EruditFinale {
            scene: screen.scene
            isRematching: game.moves.isRematching
            onRematchWanted: game.moves.rematch()
            onBoardWanted: screen.finaleHidden = true
            onLeaving: screen.leave()
        }
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
        iconColor: "white"
    }
}
