import QtQuick
import Kolta.Ui

// Somebody's picture in the viewer of stories; without one a white letter on grey.
AvatarCircle {
    radius: size / 2
    color: Theme.dark ? Theme.seenStoryColor : Theme.primaryColor
    letterColor: "white"
}
