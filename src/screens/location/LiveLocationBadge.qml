import QtQuick
import Kolta.Ui

// Says that somebody shares where they are.
Pressable {
    id: badge

    property real size: 34
    property real pulse: 0

    objectName: "liveLocationBadge"
    width: size
    height: size
    radius: size / 2
    Accessible.role: Accessible.Button
    Accessible.name: Texts.placeIsLive

    SequentialAnimation on pulse {
        running: badge.visible && Attendance.isHere && Motion.ms(2600) > 0
        loops: Animation.Infinite
        NumberAnimation { to: 1; duration: Motion.ms(2600); easing.type: Easing.InOutSine }
        NumberAnimation { to: 0; duration: Motion.ms(2600); easing.type: Easing.InOutSine }
    }

    RoundedBox {
        z: -1
        anchors { fill: parent; margins: -1 - 3 * badge.pulse }
        radius: width / 2
        shadowColor: Qt.alpha(Theme.accentColor, 0.18 + 0.32 * badge.pulse)
        shadowBlur: 8 + 10 * badge.pulse
    }
    RoundedBox {
        z: -1
        anchors.fill: parent
        radius: badge.radius
        color: Theme.composerButtonColor
        borderWidth: 0.7
        borderColor: Qt.alpha(Theme.foregroundColor, Theme.dark ? 0.18 : 0.08)
    }
    Icon {
        anchors.centerIn: parent
        name: "share_location"
        size: Math.round(0.56 * badge.size)
        color: Theme.accentTextColor
    }
    Tip { text: Texts.placeIsLive }
}
