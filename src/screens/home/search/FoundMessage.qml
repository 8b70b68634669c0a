import QtQuick
import Kolta.Ui
import Kolta.Screens

FoundItem {
    id: row

    avatarSize: 36

    Item {
        width: parent.width
        height: title.height

        RichText {
            id: title
            width: Math.min(implicitWidth, time.x - 8)
            text: row.found.title
            color: Theme.foregroundColor
            font { pixelSize: 14; weight: 600 }
            maximumLineCount: 1
        }
        Label {
            id: time
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            text: row.found.time
            color: Theme.textSecondaryColor
            font.pixelSize: 12
        }
    }
    RichText {
        width: parent.width
        runs: row.found.snippet
        color: Theme.textSecondaryColor
        font.pixelSize: 13
        maximumLineCount: 1
    }
}
