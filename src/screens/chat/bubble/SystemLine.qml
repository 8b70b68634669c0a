import QtQuick
import Kolta.Ui
import Kolta.Screens

// What happened in a group.
ContentItem {
    id: line

    property string content

    implicitHeight: plate.height + 12

    Rectangle {
        id: plate
        anchors.centerIn: parent
        width: Math.ceil(label.contentWidth) + 24
        height: label.height + 12
        radius: 12
        color: Qt.alpha(Theme.cardColor, 0.7)

        Text {
            id: label
            objectName: "systemLine"
            anchors.centerIn: parent
            width: line.width - 80 - 24
            text: line.content
            color: Theme.textSecondaryColor
            font.pixelSize: 13
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            textFormat: Text.PlainText
        }
    }
}
