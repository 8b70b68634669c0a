import QtQuick
import Kolta.Ui
import Kolta.Screens

// A shared place: its map, and below that what is known of it.
ContentItem {
    id: bubble

    readonly property locationLook look: card.look

    implicitWidth: maximumWidth
    implicitHeight: map.height + 52

    LocationCard {
        id: card
        message: bubble.row.message
        width: bubble.maximumWidth
    }
    MapPicture {
        id: map
        width: parent.width
        height: 180
        url: bubble.look.mapUrl
        pixels: Qt.size(650, 360)
        topRadius: 16
    }
    Item {
        objectName: "livePin"
        x: (map.width - width) / 2
        y: map.height / 2 - height
        width: 44
        height: 59
        visible: bubble.look.isLive && !map.hasFailed
        opacity: bubble.look.isLiveNow ? 1 : 0.55

        RoundedBox {
            width: 44
            height: 44
            radius: 22
            color: "white"
            shadowColor: Qt.alpha("black", 0.3)
            shadowBlur: 8
            shadowOffset: 2

            AvatarCircle {
                anchors.centerIn: parent
                size: 39
                radius: size / 2
                url: bubble.look.isLive ? bubble.look.avatarUrl : ""
                name: bubble.look.senderName
            }
        }
        Rectangle {
            x: 16
            y: 47
            width: 12
            height: 12
            radius: 6
            color: Theme.smartColor
            border { width: 2; color: "white" }
        }
    }
    Pressable {
        objectName: "locationCard" + bubble.row.recordId
        anchors.fill: parent
        radius: 16
        hasVeil: false
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: bubble.look.title
        onClicked: card.openMap()
    }
    Item {
        anchors { fill: parent; topMargin: map.height; leftMargin: 12; rightMargin: 10 }

        Column {
            anchors { left: parent.left; right: ring.visible ? ring.left : time.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
            spacing: 2

            Label {
                objectName: "locationTitle"
                width: parent.width
                text: bubble.look.title
                font { pixelSize: 15; weight: 600 }
            }
            Label {
                objectName: "locationSubtitle"
                width: parent.width
                visible: text !== ""
                text: bubble.look.subtitle
                color: Theme.textSecondaryColor
                font.pixelSize: 12
            }
        }
        MinutesRing {
            id: ring
            anchors { right: time.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
            width: 34
            height: 34
            visible: bubble.look.isLiveNow
            share: bubble.look.remainingShare
            color: Theme.foregroundColor

            Label {
                objectName: "minutesLeft"
                anchors.centerIn: parent
                text: bubble.look.remaining
                font { pixelSize: text.length < 3 ? 12 : 10; weight: 700 }
            }
        }
        MessageTime {
            id: time
            anchors { right: parent.right; bottom: parent.bottom; bottomMargin: 8 }
            row: bubble.row
        }
    }
}
