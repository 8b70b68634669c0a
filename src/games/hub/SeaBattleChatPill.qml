import QtQuick
import Kolta.Ui
import Kolta.Screens

// The game that runs in a group, and whose move it is; a click opens it.
Loader {
    id: pill

    property alias chatId: running.chatId
    readonly property var game: running.game
    readonly property color color: game.isActive ? game.pen : Theme.textSecondaryColor

    active: game.id !== 0
    height: 52
    sourceComponent: GlassCapsule {
        objectName: "gamePill"
        leftPadding: 12
        rightPadding: 8
        accentColor: pill.game.isMyMove ? pill.color : "transparent"
        Accessible.role: Accessible.Button
        Accessible.name: pill.game.title
        Accessible.description: pill.game.line
        onClicked: GameEntries.openTrackedGame(pill.game.chatId, pill.game.id, pill.game.type, pill)

        Rectangle {
            id: sign
            anchors.verticalCenter: parent.verticalCenter
            width: 26
            height: 26
            radius: 13
            color: Qt.alpha(pill.color, 0.16)

            AppleEmoji {
                anchors.centerIn: parent
                width: 16
                height: 16
                emoji: pill.game.emoji
            }
        }
        Column {
            anchors { left: sign.right; leftMargin: 10; right: chevron.left; verticalCenter: parent.verticalCenter }
            spacing: 1

            Label {
                width: parent.width
                text: pill.game.title
                font { pixelSize: 14; weight: 600 }
            }
            RichText {
                objectName: "gamePillLine"
                width: parent.width
                text: pill.game.line
                color: pill.game.isMyMove ? pill.color : Theme.textSecondaryColor
                font.pixelSize: 12
                maximumLineCount: 1
            }
        }
        ProfileChevron {
            id: chevron
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        }
    }

    ChatGamePill {
        id: running
    }
}
