import QtQuick
import Kolta.Ui
import Kolta.Screens

// Where a forwarded message came from.
ContentItem {
    id: line

    property forwardBadge content
    readonly property bool isMine: row.look.isMine
    readonly property color color: isMine ? Qt.alpha(Theme.foregroundColor, Theme.dark ? 0.6 : 0.54) : Theme.textSecondaryColor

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
        url: line.content.avatarUrl
        icon: line.content.icon
        iconSize: 12
        color: line.isMine ? Qt.alpha("white", 0.24) : Theme.cardColor
    }
    ForwardName {
        id: person
        x: 41
        width: Math.min(implicitWidth, line.width - x)
        text: line.content.person
        plainColor: line.color
        opens: line.content.opensPerson
        onClicked: line.row.messages.openPerson(line.content.personId)
    }
    Text {
        id: dot
        x: person.x + person.width
        anchors.verticalCenter: parent.verticalCenter
        width: text === "" ? 0 : implicitWidth
        text: line.content.person !== "" && line.content.chat !== "" ? " · " : ""
        color: line.color
        font.pixelSize: 12
    }
    ForwardName {
        id: chat
        x: dot.x + dot.width
        width: Math.min(implicitWidth, Math.max(0, line.width - x))
        text: line.content.chat
        plainColor: line.color
        plainWeight: line.content.person === "" ? 500 : 400
        opens: line.content.chatId > 0
        onClicked: line.row.messages.openChat(line.content.chatId)
    }
}
