import QtQuick
import Kolta.Screens

// Avatar and title of the other party, and what follows them, three eighths down the free space. In a low window the
// avatar gives way.
Item {
    id: portrait

    property real avatarSize
    readonly property alias faceSize: avatar.size
    property alias ringing: avatar.ringing
    property alias speaking: avatar.speaking
    property alias subtitle: title.subtitle
    property alias icon: title.icon
    property alias tabular: title.tabular
    default property alias below: words.data

    CallAvatar {
        id: avatar
        anchors.horizontalCenter: parent.horizontalCenter
        y: Math.round((portrait.height - height - words.height) * 3 / 8)
        size: Math.max(40, Math.min(portrait.avatarSize, 2 * Math.floor((portrait.height - words.height) / 3.4)))
        name: CurrentCall.peerName
        avatarUrl: CurrentCall.peerAvatarUrl
    }
    Column {
        id: words
        anchors { top: avatar.bottom; left: parent.left; right: parent.right; leftMargin: 24; rightMargin: 24 }
        spacing: 12

        CallTitle {
            id: title
            width: parent.width
            name: CurrentCall.peerName
        }
    }
}
