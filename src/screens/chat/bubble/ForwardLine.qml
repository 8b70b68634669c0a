import QtQuick
import Kolta.Ui
import Kolta.Screens

// Where a forwarded message came from.
Item {
    id: line

    property forwardBadge badge
    property bool isMine: false
    readonly property color color: isMine ? Qt.alpha(Theme.foregroundColor, Theme.dark ? 0.6 : 0.54) : Theme.textSecondaryColor
    signal personClicked()
    signal chatClicked()

    implicitWidth: person.x + person.implicitWidth + dot.width + chat.implicitWidth
    implicitHeight: 20

    Icon {
        anchors.verticalCenter: parent.verticalCenter
        name: "forward"
        size: 13
        color: line.color
    }
    AvatarCircle {
        x: 17
        size: 20
        radius: 10
        url: line.badge.avatarUrl
        icon: line.badge.icon
        iconSize: 12
        color: line.isMine ? Qt.alpha("white", 0.24) : Theme.cardColor
    }
    ForwardName {
        id: person
        x: 41
        width: Math.min(implicitWidth, line.width - x)
        text: line.badge.person
        plainColor: line.color
        opens: line.badge.opensPerson
        onClicked: line.personClicked()
    }
    Text {
        id: dot
        x: person.x + person.width
        anchors.verticalCenter: parent.verticalCenter
        width: text === "" ? 0 : implicitWidth
        text: line.badge.person !== "" && line.badge.chat !== "" ? " · " : ""
        color: line.color
        font.pixelSize: 12
    }
    ForwardName {
        id: chat
        x: dot.x + dot.width
        width: Math.min(implicitWidth, Math.max(0, line.width - x))
        text: line.badge.chat
        plainColor: line.color
        plainWeight: line.badge.person === "" ? 500 : 400
        opens: line.badge.chatId > 0
        onClicked: line.chatClicked()
    }
}
