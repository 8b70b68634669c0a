import QtQuick
import Kolta.Ui

Rectangle {
    id: badge

    property var look                       // of the chat
    property real textSize: 12

    implicitWidth: Math.max(height, number.implicitWidth + textSize)
    implicitHeight: Math.round(textSize * 5 / 3)
    radius: 10
    visible: look.unreadCount > 0
    color: look.isChannel ? Qt.alpha(Theme.textSecondaryColor, 0.55) : "#2e7d4f"

    Text {
        id: number
        anchors.centerIn: parent
        text: badge.look.unreadCount
        color: "white"
        font { pixelSize: badge.textSize; weight: 600 }
    }
}
