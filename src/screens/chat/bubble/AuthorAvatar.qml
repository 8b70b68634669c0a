import QtQuick
import Kolta.Ui
import Kolta.Screens

// The author's picture beside a message in a group. A click opens their stories; without any it shows the picture large.
StoryAvatarRing {
    id: ring

    property messageSender sender

    size: 38
    userId: sender.id

    AvatarCircle {
        id: avatar
        objectName: "authorAvatar"
        size: 32
        radius: 16
        name: ring.sender.name
        url: ring.sender.avatarUrl
        letterSize: 12
    }
    MouseArea {
        anchors.fill: parent
        enabled: avatar.hasPicture || ring.hasStories
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        onClicked: large.active = !ring.openStories()
    }
    Loader {
        id: large
        active: false
        sourceComponent: LargeAvatar {
            origin: avatar
            url: avatar.url
            Component.onCompleted: open()
            onGone: large.active = false
        }
    }
}
