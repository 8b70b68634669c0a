import QtQuick
import Kolta.Ui

Item {
    id: bar

    property string place                   // "3 / 7"
    property string size
    property string date                    // below the place
    property color buttonGround: "transparent"
    signal closed()

    height: 64

    Rectangle {
        anchors.centerIn: parent
        visible: bar.place !== ""
        width: lines.width + 24
        height: lines.height + 13
        radius: 15
        color: Qt.alpha("black", 0.45)

        Column {
            id: lines
            anchors.centerIn: parent

            Text {
                objectName: "pictureCount"
                anchors.horizontalCenter: parent.horizontalCenter
                text: bar.place
                color: "white"
                font { pixelSize: 14; weight: 500 }
            }
            Text {
                objectName: "pictureDate"
                anchors.horizontalCenter: parent.horizontalCenter
                visible: text !== ""
                text: bar.date
                color: Qt.alpha("white", 0.7)
                font.pixelSize: 12
            }
        }
    }
    Text {
        anchors { right: close.left; rightMargin: 8; verticalCenter: close.verticalCenter }
        text: bar.size
        color: Qt.alpha("white", 0.5)
        font.pixelSize: 13
    }
    IconButton {
        id: close
        objectName: "closeViewer"
        anchors { right: parent.right; rightMargin: 12; top: parent.top; topMargin: 36 }      // below the window's own
        icon: "close"
        color: "white"
        label: Texts.cancel
        onClicked: bar.closed()

        Rectangle {
            anchors.fill: parent
            z: -1
            radius: close.radius
            color: bar.buttonGround
        }
    }
}
