import QtQuick
import Kolta.Ui

// Whether the user follows a channel.
Pressable {
    id: button

    property bool isSubscribed: false
    property real size: 36

    implicitWidth: size
    implicitHeight: size
    radius: size / 2
    Accessible.role: Accessible.CheckBox
    Accessible.checked: isSubscribed
    Accessible.name: isSubscribed ? Texts.unsubscribeFromChannel : Texts.subscribeToChannel

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: button.isSubscribed ? Qt.alpha(Theme.accentColor, 0.15) : Theme.cardColor
        Behavior on color { ColorAnimation { duration: Motion.ms(150) } }
    }
    component Sign: Icon {
        property bool isShown
        anchors.centerIn: parent
        size: 20
        scale: isShown ? 1 : 0
        visible: scale > 0
        Behavior on scale { NumberAnimation { duration: Motion.ms(150) } }
    }
    Sign {
        name: "check"
        color: Theme.accentColor
        isShown: button.isSubscribed
    }
    Sign {
        name: "add"
        color: Theme.textSecondaryColor
        isShown: !button.isSubscribed
    }
}
