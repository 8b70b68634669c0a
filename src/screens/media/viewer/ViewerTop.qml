import QtQuick
import Kolta.Ui

Item {
    id: bar

    property string place                   // "3 / 7"
    property string size
    signal closed()

    height: 64

    Rectangle {
        anchors.centerIn: parent
        visible: bar.place !== ""
        width: count.width + 24
        height: 30
        radius: 15
        color: Qt.alpha("black", 0.45)

        Text {
            id: count
            objectName: "pictureCount"
            anchors.centerIn: parent
            text: bar.place
            color: "white"
            font { pixelSize: 14; weight: 500 }
        }
    }
    Text {
        anchors { right: close.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
        text: bar.size
        color: Qt.alpha("white", 0.5)
        font.pixelSize: 13
    }
    IconButton {
        id: close
        objectName: "closeViewer"
        anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
        icon: "close"
        color: "white"
        label: Texts.cancel
        onClicked: bar.closed()
    }
}
