import QtQuick
import Kolta.Screens
import Kolta.Ui

// To the next reaction that the user hasn't seen, and how many there are.
Pressable {
    id: button

    required property FreshReactions reactions

    objectName: "unseenReactionsButton"
    implicitWidth: 42
    implicitHeight: 42
    radius: 21
    visible: reactions.unseen > 0
    Accessible.role: Accessible.Button
    Accessible.name: Texts.toNextReaction
    onClicked: reactions.showNext()

    PointerShield {                         // for the buttons that it doesn't answer
        z: -1
        anchors.fill: parent
    }
    RoundedBox {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: Qt.alpha(Theme.cardColor, 0.9)
        shadowColor: Qt.alpha("black", 0.25)
        shadowOffset: 2
        shadowBlur: 8
    }
    Icon {
        anchors.centerIn: parent
        name: "favorite_border"
        size: 22
        color: Theme.foregroundColor
    }
    Rectangle {
        anchors { right: parent.right; top: parent.top }
        width: Math.max(16, number.implicitWidth + 6)
        height: 16
        radius: 8
        color: Theme.secondaryColor

        Label {
            id: number
            objectName: "unseenReactionsCount"
            anchors.centerIn: parent
            text: button.reactions.unseen
            color: "white"
            font { pixelSize: 9; weight: 700 }
        }
    }
}
