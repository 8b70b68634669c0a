import Kolta.Ui

// A channel's picture, or the sign of channels.
AvatarCircle {
    radius: size / 2
    color: hasPicture ? "transparent" : Theme.channelColor
    icon: "campaign"
    iconColor: "white"
}
