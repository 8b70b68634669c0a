import QtQuick
import Kolta.Screens
import Kolta.Ui

// Back to the newest message.
Pressable {
    id: button

    required property ConversationList list

    objectName: "scrollDownButton"
    implicitWidth: 42
    implicitHeight: 42
    radius: 21
    enabled: list.showScrollDown
    visible: opacity > 0
    opacity: list.showScrollDown ? 1 : 0
    Accessible.role: Accessible.Button
    Accessible.name: Texts.toNewestMessage
    onClicked: list.scrollToBottom()
    Behavior on opacity { NumberAnimation { duration: Motion.ms(200) } }

    PointerShield {                         // for the buttons that it doesn't answer
        z: -1
        anchors.fill: parent
    }
    RoundedBox {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: Qt.alpha(Theme.cardColor, 0.8)
        shadowColor: Qt.alpha("black", 0.25)
        shadowOffset: 2
        shadowBlur: 8
    }
    Icon {
        anchors.centerIn: parent
        name: "keyboard_arrow_down"
        size: 26
        color: Theme.foregroundColor
    }
}
