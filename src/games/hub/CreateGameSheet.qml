import QtQuick
import Kolta.Ui
import Kolta.Screens

// A new game of either type in a chat: against whom, and how.
GameSheet {
    id: sheet

    property alias chatId: game.chatId
    property bool isErudit: false

    objectName: "createGameSheet"
    onClosed: game.leave()

    NewGame {
        id: game
        isErudit: sheet.isErudit
        onDone: sheet.close()
    }
    GameSheetTitle {
        id: title
        text: sheet.isErudit ? Texts.gameEruditTitle : Texts.gameSeaBattleTitle

        Label {
            objectName: "playerCount"
            text: (game.chosen.length + 1) + "/4"
            color: Theme.textSecondaryColor
            font.pixelSize: 14
        }
    }
    GameSheetNote {
        id: choose
        text: Texts.newGameChoose
    }
    GameSheetList {
        id: members
        rowHeight: sheet.isErudit ? 48 : 56
        maximumHeight: sheet.room - title.height - choose.height - foot.height
        model: game.members
        delegate: OpponentRow {
            required property var record

            objectName: "opponent" + record.id
            width: members.width
            height: members.rowHeight
            avatarSize: sheet.isErudit ? 32 : 40
            avatarUrl: record.avatarUrl
            name: record.title
            isChosen: game.chosen.includes(record.id)
            enabled: isChosen || !game.isFull
            onClicked: game.toggle(record.id)
        }
    }
    Column {
        id: foot
        width: parent.width
        topPadding: 8
        bottomPadding: 8

        Divider {
            x: 20
            width: parent.width - 40
            visible: !sheet.isErudit
        }
        Pressable {
            id: option
            objectName: "neutralOption"
            width: parent.width
            height: lines.height + 28
            visible: !sheet.isErudit
            hasVeil: activeFocus
            hasFocusRing: false
            Accessible.role: Accessible.CheckBox
            Accessible.name: Texts.newGameNeutral
            Accessible.checked: game.neutralShips
            onClicked: game.neutralShips = !game.neutralShips

            Column {
                id: lines
                anchors { left: parent.left; right: toggle.left; verticalCenter: parent.verticalCenter }
                spacing: 2

                Label {
                    x: 20
                    text: Texts.newGameNeutral
                    font { pixelSize: 15; weight: 500 }
                }
                GameSheetNote {
                    rightPadding: 12
                    bottomPadding: 0
                    text: Texts.newGameNeutralLine
                    font.pixelSize: 12
                }
            }
            Switch {
                id: toggle
                anchors { right: parent.right; rightMargin: 20; verticalCenter: parent.verticalCenter }
                enabled: false
                checked: game.neutralShips
            }
        }
        Item {
            width: parent.width
            height: game.error === "" ? 0 : error.height + 12
            clip: true
            Behavior on height { NumberAnimation { duration: Motion.ms(200); easing.type: Easing.OutCubic } }

            Icon {
                x: 20
                name: "info_outline"
                size: 16
                color: Theme.dangerColor
            }
            RichText {
                id: error
                objectName: "createError"
                x: 44
                width: parent.width - x - 20
                color: Theme.dangerColor
                font.pixelSize: 13

                Binding on text {           // it stays while its line closes
                    when: game.error !== ""
                    value: game.error
                    restoreMode: Binding.RestoreNone
                }
            }
        }
        Column {
            x: 20
            width: parent.width - 40
            spacing: 8

            GameButton {
                objectName: "createGame"
                width: parent.width
                height: 46
                text: sheet.isErudit ? Texts.newGameBegin : Texts.newGameInviteAndPlace
                isAllowed: game.chosen.length > 0
                isBusy: game.isCreating
                onClicked: game.create()
            }
            Button {
                objectName: "practiceGame"
                width: parent.width
                height: 44
                visible: sheet.isErudit
                enabled: !game.isCreating
                text: Texts.newGamePractice
                color: "transparent"
                font { pixelSize: width < 320 ? 13 : 14; weight: 500 }
                onClicked: game.create(true)

                Rectangle {
                    anchors.fill: parent
                    radius: parent.radius
                    color: "transparent"
                    border { width: 1; color: Theme.dividerColor }
                }
            }
        }
    }
}
