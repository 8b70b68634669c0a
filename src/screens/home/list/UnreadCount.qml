import QtQuick
import Kolta.Ui
import Kolta.Screens

Rectangle {
    id: badge

    required property ShownChat chat
    property real textSize: 12

    implicitWidth: Math.max(height, number.implicitWidth + textSize)
    implicitHeight: Math.round(textSize * 5 / 3)
    radius: 10
    visible: chat.unreadCount > 0
    color: chat.isChannel ? Qt.alpha(Theme.textSecondaryColor, 0.55) : Theme.unreadColor

    Label {
        id: number
        anchors.centerIn: parent
        text: badge.chat.unreadCount
        color: "white"
        font { pixelSize: badge.textSize; weight: 600 }
    }
}
