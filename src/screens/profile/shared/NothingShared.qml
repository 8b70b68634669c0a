import QtQuick
import Kolta.Ui

// In the middle of a list that is empty.
Column {
    property alias icon: sign.name
    property alias text: words.text

    objectName: "nothingShared"
    anchors.centerIn: parent
    spacing: 12

    Icon {
        id: sign
        anchors.horizontalCenter: parent.horizontalCenter
        size: 48
        color: Qt.alpha(Theme.textSecondaryColor, 0.5)
    }
    Label {
        id: words
        anchors.horizontalCenter: parent.horizontalCenter
        color: Theme.textSecondaryColor
        font.pixelSize: 14
    }
}
