import QtQuick
import Kolta.Ui
import Kolta.Screens

// One of the games in a chat's sheet.
Item {
    id: card

    property alias emoji: sign.emoji
    property alias title: title.text
    property alias canBeHeld: button.canBeHeld
    required property var words             // description, button
    signal pressed()
    signal held()

    width: parent.width
    height: panel.height + 8

    Rectangle {
        id: panel
        x: 16
        width: parent.width - 32
        height: button.y + button.height + 16
        radius: 16
        color: Theme.dark ? Theme.cardColor : Theme.surfaceColor

        MouseArea {
            anchors.fill: parent
            onPressAndHold: card.held()
        }
        AppleEmoji {
            id: sign
            x: 16
            y: 16
            width: 26
            height: 26
        }
        Label {
            id: title
            anchors { left: sign.right; leftMargin: 12; verticalCenter: sign.verticalCenter }
            font { pixelSize: 17; weight: 600 }
        }
        RichText {
            id: description
            objectName: card.objectName + "Description"
            anchors { left: parent.left; right: parent.right; margins: 16; top: sign.bottom; topMargin: 8 }
            text: card.words.description
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
        GameButton {
            id: button
            objectName: card.objectName + "Button"
            anchors { left: parent.left; right: parent.right; margins: 16; top: description.bottom; topMargin: 12 }
            text: card.words.button
            onClicked: card.pressed()
            onHeld: card.held()
        }
    }
}
