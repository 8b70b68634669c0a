import QtQuick
import Kolta.Ui
import Kolta.Screens

// The day on which the messages below were written.
ContentItem {
    id: line

    property string content

    implicitHeight: chip.height + 20

    Rectangle {
        id: chip
        anchors.centerIn: parent
        width: day.width + 24
        height: day.height + 8
        radius: 12
        color: Qt.alpha(Theme.cardColor, 0.85)

        Text {
            id: day
            objectName: "dateChip"
            anchors.centerIn: parent
            text: line.content
            color: Theme.textSecondaryColor
            font { pixelSize: 12; weight: 500 }
        }
    }
}
