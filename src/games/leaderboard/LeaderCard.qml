import QtQuick
import Kolta.Ui
import Kolta.Screens

// A player below the podium, under the heading of the section that begins with them.
Item {
    id: entry

    required property var record
    property real side: 16
    signal clicked()

    height: card.y + card.height + 8

    Label {
        x: entry.side + 4
        y: 16
        text: entry.record.heading
        color: Theme.textSecondaryColor
        font { pixelSize: 13; weight: 600; letterSpacing: 0.4 }
    }
    Label {
        anchors { fill: card; margins: 4 }
        text: entry.record.hint
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
    }
    Pressable {
        id: card
        objectName: "leader" + entry.record.userId
        x: entry.side
        y: entry.record.heading === "" ? 0 : 42
        width: parent.width - 2 * x
        height: 60
        visible: entry.record.userId !== 0
        radius: 16
        hasVeil: !entry.record.isMe
        activeFocusOnTab: !entry.record.isMe
        Accessible.role: Accessible.ListItem
        Accessible.name: entry.record.title
        onClicked: entry.clicked()

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: card.radius
            color: entry.record.isMe ? Qt.alpha(GameColors.green, 0.16) : Theme.menuColor
            border { width: entry.record.isMe ? 1 : 0; color: GameColors.green }
        }
        Label {
            id: number
            x: 8
            anchors.verticalCenter: parent.verticalCenter
            width: Math.max(28, implicitWidth)
            text: entry.record.number
            color: Theme.textSecondaryColor
            font { pixelSize: 14; weight: 600 }
            horizontalAlignment: Text.AlignHCenter
        }
        PersonRow {
            anchors { fill: parent; leftMargin: number.width - 4 }
            enabled: false
            isPressable: false
            avatarUrl: entry.record.avatarUrl
            avatar { name: entry.record.name; color: Theme.dark ? Theme.dividerColor : Theme.cardColor }
            name: entry.record.title
            subtitle: entry.record.line

            Label {
                text: entry.record.rate
                color: entry.record.isRateGood ? Theme.accentTextColor : Theme.textSecondaryColor
                font { pixelSize: 15; weight: 700 }
            }
        }
    }
}
