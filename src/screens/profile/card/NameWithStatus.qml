import QtQuick
import Kolta.Ui
import Kolta.Screens

// Somebody's name in one line, and their emoji status behind it.
Row {
    id: row

    property alias name: words.text
    property alias person: status.person
    property real maximumWidth

    RichText {
        id: words
        objectName: "personName"
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(implicitWidth, row.maximumWidth - status.width)
        color: Theme.foregroundColor
        font { pixelSize: 22; weight: 700 }
        maximumLineCount: 1
    }
    LiveEmojiStatus {
        id: status
        anchors.verticalCenter: parent.verticalCenter
        size: 26
        color: words.color
        opensPack: true
    }
}
