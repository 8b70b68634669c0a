import QtQuick
import Kolta.Screens
import Kolta.Ui

// The day of the topmost message, while the conversation is scrolled.
Rectangle {
    id: badge

    required property ConversationList list
    readonly property bool isShown: list.dateBadge.visible

    objectName: "dayBadge"
    implicitWidth: day.implicitWidth + 28
    implicitHeight: day.implicitHeight + 10
    radius: 14
    color: Qt.alpha(Theme.cardColor, 0.85)
    visible: opacity > 0
    opacity: isShown ? 1 : 0
    Behavior on opacity { NumberAnimation { duration: Motion.ms(badge.isShown ? 150 : 400) } }

    Label {
        id: day
        anchors.centerIn: parent
        text: badge.list.dateBadge.text
        color: Theme.textSecondaryColor
        font { pixelSize: 12; weight: 500 }
    }
}
