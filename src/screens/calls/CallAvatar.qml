import QtQuick
import Kolta.Ui

// The other party's round picture: rings spread from it while it rings, and it glows while they speak.
Item {
    id: avatar

    property string name
    property string avatarUrl
    property real size: 132
    property bool ringing: false
    property bool speaking: false
    property real ripple: 0
    property real glow: speaking ? 1 : 0

    objectName: "callAvatar"
    width: 1.7 * size
    height: width

    Behavior on glow { NumberAnimation { duration: Motion.ms(220) } }
    NumberAnimation on ripple {
        running: avatar.ringing && avatar.visible
        from: 0
        to: 1
        duration: 2400
        loops: Animation.Infinite
    }
    Repeater {
        model: avatar.ringing ? 3 : 0
        RoundedBox {
            required property int index
            readonly property real spread: (index / 3 + avatar.ripple) % 1

            anchors { centerIn: parent; alignWhenCentered: false }
            width: avatar.size + (avatar.width - avatar.size) * spread
            height: width
            radius: width / 2
            borderWidth: 1.5
            borderColor: Qt.alpha("white", (1 - spread) * 0.3)
        }
    }
    RoundedBox {
        anchors { fill: face; margins: -4 * avatar.glow }
        radius: width / 2
        shadowColor: Qt.tint(Qt.alpha("black", 0.35 * (1 - avatar.glow)), Qt.alpha(Theme.accentColor, 0.55 * avatar.glow))
        shadowBlur: 24 + 10 * avatar.glow
    }
    AvatarCircle {
        id: face
        anchors.centerIn: parent
        size: avatar.size
        radius: size / 2
        url: avatar.avatarUrl
        name: avatar.name
        color: Theme.callAvatarColor
        letterColor: "white"
        letterSize: 0.4 * size
    }
    RoundedBox {
        anchors.fill: face
        radius: width / 2
        borderWidth: 1 + 2 * avatar.glow
        borderColor: Qt.tint(Qt.alpha("white", 0.16), Qt.alpha(Theme.accentColor, avatar.glow))
    }
}
