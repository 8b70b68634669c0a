import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who wrote a message in a group.
ContentItem {
    id: line

    property messageSender content

    readonly property bool hasMark: content.isOwner || content.isAdmin
    readonly property real marksWidth: status.implicitWidth + (hasMark ? 4 + mark.width : 0)

    implicitWidth: name.implicitWidth + marksWidth
    implicitHeight: name.height

    Text {
        id: name
        objectName: "senderName"
        width: Math.min(implicitWidth, line.width - line.marksWidth)
        text: line.content.name
        color: line.content.color
        font { pixelSize: 13; weight: 600 }
        elide: Text.ElideRight
        textFormat: Text.PlainText
    }
    LiveEmojiStatus {
        id: status
        x: name.width
        anchors.verticalCenter: name.verticalCenter
        person: line.content.wearer
        size: 16
        color: line.content.color
    }
    Rectangle {
        id: mark

        readonly property color tint: line.content.isOwner ? Theme.ownerColor : Theme.accentColor

        x: name.width + status.implicitWidth + 4
        anchors.verticalCenter: name.verticalCenter
        visible: line.hasMark
        width: 13
        height: 13
        radius: 6.5
        opacity: 0.5
        color: "transparent"
        border { width: 1; color: tint }

        Text {
            anchors.centerIn: parent
            text: line.content.isOwner ? "\u0412" : "A"      // the owner's is a Cyrillic letter
            color: mark.tint
            scale: 0.5
            font { pixelSize: 15; weight: 700 }
        }
    }
    MouseArea {
        width: name.width + line.marksWidth
        height: parent.height
        cursorShape: Qt.PointingHandCursor
        onClicked: line.row.messages.openAuthor(line.content.id)
    }
}
