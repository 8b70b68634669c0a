import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who has won most often, in either game.
Page {
    id: page

    property alias type: board.type
    readonly property bool isNight: true
    readonly property real side: Math.max(16, (width - 600) / 2)

    objectName: "leaderboardScreen"
    closesOnEscape: true
    onIsCoveredChanged: if (isCovered) board.leave()

    Leaderboard {
        id: board
        type: "erudit"
        onChatOpens: Navigator.closeAll()
    }
    Rectangle {
        id: header
        width: parent.width
        height: chips.y + chips.height + 16
        color: GameColors.green

        CustomTitleBar {
            id: titleBar
            width: parent.width
            transparent: true
            iconColor: "white"
        }
        IconButton {
            id: back
            objectName: "backButton"
            x: 4
            y: titleBar.height + 2
            icon: "arrow_back"
            color: "white"
            label: Texts.back
            onClicked: Navigator.pop()
        }
        RichText {
            anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: back.verticalCenter }
            text: Texts.leadersTitle
            color: "white"
            font { pixelSize: 17; weight: 600 }
        }
        Row {
            id: chips
            anchors { horizontalCenter: parent.horizontalCenter; top: back.bottom; topMargin: 6 }
            spacing: 8

            Repeater {
                model: [{ type: "erudit", text: Texts.gameEruditTitle }, { type: "sea_battle", text: Texts.gameSeaBattleTitle }]
                GameTypeChip {
                    required property var modelData

                    objectName: modelData.type + "Chip"
                    text: modelData.text
                    isShown: board.type === modelData.type
                    onClicked: board.choose(modelData.type)
                }
            }
        }
    }
    GameSheetList {
        id: list
        objectName: "leaderList"
        y: header.height
        height: parent.height - y
        interactive: true
        model: board.rows
        onCountChanged: positionViewAtBeginning()
        header: Item {
            width: list.width
            height: 208

            Row {
                anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }

                Repeater {
                    model: board.podium
                    PodiumPlace {
                        required property var modelData

                        anchors.bottom: parent ? parent.bottom : undefined
                        width: Math.min(140, (page.width - 32) / 3)
                        place: modelData
                        onClicked: board.openChat(place.userId)
                    }
                }
            }
        }
        delegate: LeaderCard {
            width: list.width
            side: page.side
            onClicked: board.openChat(record.userId)
        }
        footer: Item { height: 96 }
    }
    RoundedBox {
        objectName: "ownLine"
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: page.side; bottomMargin: 12 }
        height: 60
        visible: board.me.userId !== 0
        radius: 16
        color: Theme.menuColor
        borderColor: GameColors.green
        borderWidth: 1
        shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.2)
        shadowOffset: 4
        shadowBlur: 20

        PersonRow {
            anchors.fill: parent
            isPressable: false
            avatarSize: 36
            avatarUrl: board.me.avatarUrl
            avatar { name: board.me.name; color: Theme.dark ? Theme.dividerColor : Theme.cardColor }
            name: board.me.line
            nameFont.pixelSize: 14

            Label {
                text: board.me.rate
                color: Theme.accentTextColor
                font { pixelSize: 15; weight: 700 }
            }
        }
    }
    HoneycombLoader {
        anchors.centerIn: list
        visible: board.isLoading
        size: 32
        colors: [GameColors.green, GameColors.green]
    }
    Column {
        anchors.centerIn: list
        width: Math.min(420, parent.width - 64)
        visible: board.notice !== ""
        spacing: 16

        Label {
            objectName: "leadersNotice"
            width: parent.width
            text: board.notice
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            maximumLineCount: 8
        }
        GameButton {
            objectName: "leadersRetry"
            anchors.horizontalCenter: parent.horizontalCenter
            visible: board.canRetry
            text: Texts.leadersRetry
            onClicked: board.load()
        }
    }
}
