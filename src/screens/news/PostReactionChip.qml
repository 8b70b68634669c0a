import QtQuick
import Kolta.Ui

// An emoji below a post, and how many people have chosen it. The gaps to its neighbours are part of it.
Item {
    id: chip

    required property var modelData
    property bool takesKeyboard: false
    readonly property bool isMine: modelData.reacted
    signal clicked()

    width: button.width + 4
    height: button.height + 2

    Pressable {
        id: button
        objectName: "postReaction" + chip.modelData.emoji
        width: count.x + count.width + 7
        height: 22
        radius: 10
        activeFocusOnTab: chip.takesKeyboard || activeFocus
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: chip.modelData.emoji + " " + count.text
        Accessible.checked: chip.isMine
        onClicked: chip.clicked()

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: button.radius
            color: chip.isMine ? Qt.alpha(Theme.accentColor, 0.15) : Theme.cardColor
            border { width: chip.isMine ? 1 : 0; color: Qt.alpha(Theme.accentColor, 0.3) }
        }
        AppleEmoji {
            x: 6
            anchors.verticalCenter: parent.verticalCenter
            width: 15
            height: 15
            emoji: chip.modelData.emoji
        }
        Label {
            id: count
            x: 23
            anchors.verticalCenter: parent.verticalCenter
            text: chip.modelData.count
            color: chip.isMine ? Theme.accentTextColor : Theme.textSecondaryColor
            font { pixelSize: 11; weight: chip.isMine ? 600 : 400 }
        }
    }
}
