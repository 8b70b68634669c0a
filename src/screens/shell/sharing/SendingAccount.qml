import QtQuick
import Kolta.Ui
import Kolta.Screens

// One of the accounts that can send shared content.
Pressable {
    id: choice

    required property accountLook account
    property bool isChosen: false

    objectName: "sendingAccount" + account.slot
    width: 42
    height: 42
    radius: 21
    hasVeil: false
    opacity: isChosen ? 1 : 0.55
    Accessible.role: Accessible.RadioButton
    Accessible.name: account.name
    Accessible.checked: isChosen
    Behavior on opacity { NumberAnimation { duration: Motion.ms(180) } }

    Rectangle {
        anchors.centerIn: parent
        width: 38
        height: 38
        radius: 19
        color: "transparent"
        border { width: 2; color: Qt.alpha(Theme.accentColor, choice.isChosen ? 1 : 0) }
        Behavior on border.color { ColorAnimation { duration: Motion.ms(180) } }

        AvatarCircle {
            anchors.centerIn: parent
            size: 34
            radius: 17
            name: choice.account.name
            url: choice.account.avatarUrl
        }
    }
    Tip {
        text: choice.account.name
    }
}
