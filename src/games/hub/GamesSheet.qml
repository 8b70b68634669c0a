import QtQuick
import Kolta.Ui
import Kolta.Screens

// The games of one chat: the one that runs, or the way to a new one.
GameSheet {
    id: sheet

    property alias chatId: games.chatId
    readonly property ConfirmDialog question: ConfirmDialog {
        parent: sheet
        title: Texts.gameCancelTitle
        message: Texts.gameCancelQuestion
        cancelText: Texts.gameKeep
        confirmText: Texts.gameCancel
        isDanger: true
        onAccepted: games.cancel()
    }

    function play(wantsErudit) {
        close()
        games.play(wantsErudit)
    }

    objectName: "gamesSheet"
    onClosed: games.leave()

    ChatGames {
        id: games
    }
    GameSheetTitle {
        text: Texts.games

        HoneycombLoader {
            objectName: "gamesLoading"
            visible: !games.isLoaded
            size: 18
            strokeWidth: 2
        }
    }
    GameCard {
        objectName: "seaCard"
        emoji: "⚓"
        title: Texts.gameSeaBattle
        words: games.seaCard
        onPressed: sheet.play(false)
    }
    GameCard {
        objectName: "eruditCard"
        emoji: "🦉"
        title: Texts.gameErudit
        words: games.eruditCard
        onPressed: sheet.play(true)
        canBeHeld: true
        onHeld: {
            sheet.close()
            GameEntries.showErudit(sheet.chatId, -1)
        }
    }
    TextButton {
        objectName: "cancelGame"
        anchors.horizontalCenter: parent.horizontalCenter
        visible: games.canCancel
        text: Texts.gameCancel
        textColor: Theme.dangerColor
        onClicked: sheet.question.open()
    }
}
