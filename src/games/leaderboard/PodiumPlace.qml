import QtQuick
import Kolta.Ui
import Kolta.Screens

// One of the best three.
Pressable {
    id: slot

    required property var place
    readonly property bool isFirst: place.number === 1
    readonly property color medal: GameColors.medal(place.number)

    objectName: "podium" + place.number
    height: wins.y + wins.height + 8
    radius: 16
    hasVeil: !place.isMe
    activeFocusOnTab: !place.isMe
    Accessible.role: Accessible.ListItem
    Accessible.name: place.title

    AppleEmoji {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 6
        width: 26
        height: 26
        visible: slot.isFirst
        emoji: "👑"
    }
    Rectangle {
        id: ring
        anchors.horizontalCenter: parent.horizontalCenter
        y: slot.isFirst ? 34 : 8
        width: slot.isFirst ? 84 : 64
        height: width
        radius: width / 2
        color: "transparent"
        border { width: slot.isFirst ? 4 : 3; color: slot.medal }

        AvatarCircle {
            anchors.centerIn: parent
            size: ring.width - 8
            radius: size / 2
            url: slot.place.avatarUrl
            name: slot.place.name
        }
        Rectangle {
            anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: parent.bottom; verticalCenterOffset: -2 }
            width: 22
            height: 22
            radius: 11
            color: slot.medal

            Label {
                anchors.centerIn: parent
                text: slot.place.number
                color: Theme.nightColor
                font { pixelSize: 12; weight: 700 }
            }
        }
    }
    RichText {
        id: name
        anchors { horizontalCenter: parent.horizontalCenter; top: ring.bottom; topMargin: 14 }
        width: Math.min(implicitWidth, slot.width - 12)
        text: slot.place.title
        color: Theme.foregroundColor
        font { pixelSize: slot.isFirst ? 15 : 13; weight: 600 }
        maximumLineCount: 1
    }
    Label {
        id: wins
        anchors { horizontalCenter: parent.horizontalCenter; top: name.bottom; topMargin: 2 }
        text: slot.place.line
        color: Theme.accentTextColor
        font { pixelSize: slot.isFirst ? 14 : 12; weight: 600 }
    }
}
