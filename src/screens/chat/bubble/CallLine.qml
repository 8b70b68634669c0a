import QtQuick
import Kolta.Ui
import Kolta.Screens

// A call that was made or missed.
ContentItem {
    id: line

    property callRecord content
    readonly property color color: [Theme.accentColor, Theme.missedColor, Theme.declinedCallColor, Theme.textSecondaryColor][content.outcome]

    implicitHeight: plate.height + 12

    Rectangle {
        id: plate
        anchors.centerIn: parent
        width: label.width + 16 + 8 + 24
        height: Math.max(label.height, 16) + 16
        radius: 14
        color: Qt.alpha(Theme.cardColor, 0.85)
        border { width: 0.6; color: Qt.alpha(line.color, 0.35) }

        Icon {
            x: 12
            anchors.verticalCenter: parent.verticalCenter
            name: line.content.isVideo ? "videocam" : "call"
            size: 16
            color: line.color
        }
        Text {
            id: label
            objectName: "callLine"
            x: 36
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, line.width - 80 - 48)
            text: line.content.text
            color: Theme.foregroundColor
            font { pixelSize: 13; weight: 500 }
            elide: Text.ElideRight
            textFormat: Text.PlainText
        }
    }
}
