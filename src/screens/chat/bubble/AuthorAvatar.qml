import QtQuick
import Kolta.Ui
import Kolta.Screens

// The author's picture beside a message in a group. A click shows it large.
AvatarCircle {
    id: avatar

    property messageSender sender

    objectName: "authorAvatar"
    size: 32
    radius: 16
    name: sender.name
    url: sender.avatarUrl
    letterSize: 12

    MouseArea {
        anchors.fill: parent
        enabled: avatar.url !== ""
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        onClicked: large.active = true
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
