import QtQuick
import Kolta.Ui

// A player's picture; without one a face, or the robot's.
AvatarCircle {
    required property var player

    radius: size / 2
    color: "white"
    url: player.avatarUrl
    icon: player.isRobot ? "smart_toy" : "sentiment_satisfied_alt"
    iconSize: Math.round((player.isRobot ? 0.56 : 0.6) * size)
    iconColor: EruditColors.green
}
