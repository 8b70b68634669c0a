import QtQuick
import Kolta.Ui

// An emoji below a post, and how many people have chosen it. The gaps to its neighbours are part of it.
Item {
    id: chip

    required property int index
    required property var reactions         // of the post: the chip stays while they change, and keeps the keyboard
    readonly property var reaction: reactions[index] ?? { emoji: "", count: 0, reacted: false }
    property bool takesKeyboard: false
    readonly property alias hasKeyboard: button.activeFocus
    readonly property bool isMine: reaction.reacted
    signal clicked()

    function takeKeyboard() { button.forceActiveFocus(Qt.TabFocusReason) }

    width: button.width + 4
    height: button.height + 2

    Pressable {
        id: button
        objectName: "postReaction" + chip.reaction.emoji
        width: count.x + count.width + 7
        height: 22
        radius: 10
        activeFocusOnTab: chip.takesKeyboard || activeFocus
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: chip.reaction.emoji + " " + count.text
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
            emoji: chip.reaction.emoji
        }
        Label {
            id: count
            x: 23
            anchors.verticalCenter: parent.verticalCenter
            text: chip.reaction.count
            color: chip.isMine ? Theme.accentTextColor : Theme.textSecondaryColor
            font { pixelSize: 11; weight: chip.isMine ? 600 : 400 }
        }
    }
}
