import QtQuick
import Kolta.Ui
import Kolta.Screens

// Locks a chat that has a PIN of its own.
Pressable {
    id: toggle

    required property ChatLock lock

    implicitWidth: 36
    implicitHeight: 36
    radius: 18
    visible: lock.hasPin
    Accessible.role: Accessible.Button
    Accessible.name: Texts.lockChat
    onClicked: lock.lock()

    component LockIcon: Icon {
        property bool isShown
        anchors.centerIn: parent
        size: 17
        color: Theme.textSecondaryColor
        opacity: isShown ? 1 : 0
        scale: opacity
        Behavior on opacity { NumberAnimation { duration: Motion.ms(300) } }
    }
    Rectangle {
        anchors.fill: parent
        radius: toggle.radius
        color: "transparent"
        border { width: 1.5; color: Theme.textSecondaryColor }
    }
    LockIcon {
        name: "lock"
        isShown: toggle.lock.isLocked
    }
    LockIcon {
        name: "lock_open"
        isShown: !toggle.lock.isLocked
    }
}
