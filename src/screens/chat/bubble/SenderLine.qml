import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who wrote a message in a group.
Item {
    id: line

    property messageSender sender
    signal clicked()

    implicitWidth: name.implicitWidth + (mark.visible ? 4 + mark.width : 0)
    implicitHeight: name.height

    Text {
        id: name
        objectName: "senderName"
        width: Math.min(implicitWidth, line.width - (mark.visible ? 4 + mark.width : 0))
        text: line.sender.name
        color: line.sender.color
        font { pixelSize: 13; weight: 600 }
        elide: Text.ElideRight
        textFormat: Text.PlainText
    }
    Rectangle {
        id: mark

        readonly property color tint: line.sender.isOwner ? Theme.ownerColor : Theme.accentColor

        x: name.width + 4
        anchors.verticalCenter: name.verticalCenter
        visible: line.sender.isOwner || line.sender.isAdmin
        width: 13
        height: 13
        radius: 6.5
        opacity: 0.5
        color: "transparent"
        border { width: 1; color: tint }

        Text {
            anchors.centerIn: parent
            text: line.sender.isOwner ? "\u0412" : "A"      // the owner's is a Cyrillic letter
            color: mark.tint
            scale: 0.5
            font { pixelSize: 15; weight: 700 }
        }
    }
    MouseArea {
        width: mark.visible ? mark.x + mark.width : name.width
        height: parent.height
        cursorShape: Qt.PointingHandCursor
        onClicked: line.clicked()
    }
}
