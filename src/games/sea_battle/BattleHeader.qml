import QtQuick
import Kolta.Ui
import Kolta.Screens

// Above the board: the way back, the bell and the white flag, whose turn it is, and who plays.
Item {
    id: header

    required property SeaBattleMatch match
    required property Item board
    readonly property var look: match.look
    readonly property color paper: Qt.alpha(Notebook.paper(Theme.dark), 0.9)        // keeps the words apart from the lines
    signal surrenderWanted()

    height: 120

    BattleButton {
        objectName: "backButton"
        x: 10
        y: 7
        backdrop: header.board
        icon: "arrow_back"
        label: Texts.back
        onClicked: Navigator.pop()
    }
    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 6
        width: 72
        height: 46

        BattleGlass {
            backdrop: header.board
            sigma: 24
        }
        AppleEmoji {
            anchors.centerIn: parent
            width: 22
            height: 22
            emoji: "⚓"
        }
    }
    Row {
        anchors { right: parent.right; rightMargin: 10 }
        y: 7
        spacing: 8

        BattleButton {
            objectName: "muteBattle"
            visible: header.look.isPlayer
            backdrop: header.board
            icon: header.match.isMuted ? "notifications_off" : "notifications_none"
            label: header.match.isMuted ? Texts.battleUnmute : Texts.battleMute
            onClicked: header.match.toggleMute()
        }
        BattleButton {
            objectName: "surrenderBattle"
            visible: header.look.canSurrender
            backdrop: header.board
            icon: "outlined_flag"
            label: Texts.battleSurrender
            onClicked: header.surrenderWanted()
        }
    }
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 56
        width: Math.max(banner.width, legend.width) + 24
        height: 52
        visible: header.look.isLoaded
        radius: 12
        color: header.paper

        RichText {
            id: banner
            objectName: "turnBanner"
            anchors.horizontalCenter: parent.horizontalCenter
            y: 4
            width: Math.min(implicitWidth, header.width - 32)
            text: header.look.banner
            color: header.look.isBannerGreen ? Theme.accentTextColor : Theme.textSecondaryColor
            font { pixelSize: header.width < 440 ? 13 : 15; weight: 600 }
            maximumLineCount: 1
        }
        ListView {
            id: legend
            objectName: "legend"
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 4 }
            width: Math.max(1, Math.min(contentWidth, header.width - 32))
            height: 20
            orientation: ListView.Horizontal
            interactive: contentWidth > width
            boundsBehavior: Flickable.StopAtBounds
            cacheBuffer: 2000
            clip: true
            spacing: 14
            model: header.look.legend
            delegate: Row {
                id: player

                required property var modelData
                required property int index

                height: legend.height
                spacing: 6

                Rectangle {
                    anchors.verticalCenter: parent.verticalCenter
                    width: 10
                    height: 10
                    radius: 5
                    color: Notebook.pen(player.index)
                }
                Label {
                    anchors.verticalCenter: parent.verticalCenter
                    width: Math.min(implicitWidth, 200)
                    text: player.modelData.name
                    color: player.modelData.isAlive ? Theme.foregroundColor : Theme.textSecondaryColor
                    font { pixelSize: 13; strikeout: !player.modelData.isAlive }
                }
            }

            SidewaysWheel { strip: legend }
        }
    }
}
