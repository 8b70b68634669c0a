import QtQuick
import Kolta.Ui
import Kolta.Screens

// A sea battle, for its players and for whoever watches.
Page {
    id: page

    property var gameId: 0
    property var chatId: 0
    readonly property bool isMoved: swipe.isMoved

    objectName: "battleScreen"
    color: "transparent"
    closesOnEscape: true

    SeaBattleMatch {
        id: match
        gameId: page.gameId
        chatId: page.chatId
        isSeen: page.visible && !Attendance.isBehindLock
                && page.Window.visibility !== Window.Hidden && page.Window.visibility !== Window.Minimized
        onChatFound: record => { if (!page.isCovered) Navigator.push("ChatPage", { record: record }) }
    }
    SwipeToPop {
        id: swipe
        anchors.fill: parent
        focus: true
        isCovered: page.isCovered
        onPopped: Navigator.pop()

        BattleBoard {
            id: board
            objectName: "battleBoard"
            anchors.fill: parent
            match: match
            isDark: Theme.dark
            maximumZoom: 4
            topReserve: titleBar.height + header.height
            bottomReserve: 78
        }
        NotebookHands {
            id: hands
            board: board
            enabled: match.look.isLoaded
            takesDrags: board.zoom > 1
            onDragged: (place, step) => board.panBy(step)
        }
        HoneycombLoader {
            anchors.centerIn: parent
            visible: !match.look.isLoaded && !match.hasFailed
            size: 32
        }
        Label {
            objectName: "battleNotLoaded"
            anchors.centerIn: parent
            visible: !match.look.isLoaded && match.hasFailed
            text: Texts.battleNotLoaded
            color: Theme.textSecondaryColor
            font.pixelSize: 15
            horizontalAlignment: Text.AlignHCenter
        }
        GameButton {
            objectName: "fireButton"
            anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: chat.verticalCenter }
            width: 200
            height: 48
            visible: text !== ""
            radius: 24
            text: match.look.fireText
            fill: Notebook.selection()
            isAllowed: match.look.canFire
            isBusy: match.isFiring
            onClicked: {
                hands.forceActiveFocus()    // for the next shot
                match.fire()
            }

            Rectangle {                     // the board doesn't shine through its grey
                z: -2
                anchors.fill: parent
                radius: parent.radius
                color: Notebook.paper(Theme.dark)
            }
        }
        BattleButton {
            id: chat
            objectName: "battleChat"
            anchors { left: parent.left; bottom: parent.bottom; margins: 12; bottomMargin: 14 }
            visible: match.look.isLoaded
            backdrop: board
            icon: "chat_bubble_outline"
            label: Texts.battleChat
            onClicked: match.openChat()
        }
        CustomTitleBar {
            id: titleBar
            width: parent.width
            transparent: true
        }
        BattleHeader {
            id: header
            y: titleBar.height
            width: parent.width
            match: match
            board: board
            onSurrenderWanted: question.open()
        }
    }
    ConfirmDialog {
        id: question
        title: Texts.battleSurrenderTitle
        message: Texts.battleSurrenderQuestion
        cancelText: Texts.battleFightOn
        confirmText: Texts.battleSurrender
        isDanger: true
        onAccepted: match.surrender()
    }
}
