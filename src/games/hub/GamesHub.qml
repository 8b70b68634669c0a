import QtQuick
import Kolta.Ui
import Kolta.Screens

// The user's running games, and the ways to a new one.
GameSheet {
    id: hub

    readonly property real listRoom: room - title.height - choose.height - 2 * duel.height - 9

    objectName: "gamesHub"

    HubContent {
        id: content
    }
    GameSheetTitle {
        id: title
        text: Texts.games
    }
    GameSheetList {
        id: games
        rowHeight: 56
        maximumHeight: Math.min(280, hub.listRoom - (groups.count > 0 ? Math.min(groups.count, 1.5) * groups.rowHeight : noGroups.height))
        model: content.games
        delegate: GameTile {
            required property var record

            objectName: "hubGame" + record.id
            emoji: record.emoji
            name: record.title
            line: record.line
            lineColor: record.isMyMove ? record.pen : Theme.textSecondaryColor
            isLineBold: record.isMyMove || record.isInvitation
            onClicked: {
                hub.close()
                GameEntries.openTrackedGame(record.chatId, record.id, record.type)
            }
        }
    }
    GameSheetNote {
        id: choose
        topPadding: games.count > 0 ? 12 : 0
        text: Texts.hubChooseGroup
    }
    GameSheetList {
        id: groups
        maximumHeight: hub.listRoom - games.height
        model: content.groups
        delegate: GameChatRow { sheet: hub }
    }
    GameSheetNote {
        id: noGroups
        objectName: "noGroups"
        visible: groups.count === 0
        topPadding: 8
        bottomPadding: 8
        text: Texts.hubNoGroups
    }
    Item {
        width: parent.width
        height: 9

        Divider { anchors { left: parent.left; right: parent.right; margins: 20; verticalCenter: parent.verticalCenter } }
    }
    GameTile {
        id: duel
        objectName: "duelTile"
        emoji: "⚔️"
        name: Texts.hubDuel
        line: Texts.hubDuelLine
        onClicked: {
            hub.close()
            Navigator.showPopup("DuelPicker")
        }
    }
    GameTile {
        objectName: "leadersTile"
        emoji: "🏆"
        name: Texts.hubLeaders
        line: Texts.hubLeadersLine
        onClicked: {
            hub.close()
            Navigator.push("LeaderboardScreen", { type: "erudit" })
        }
    }
}
