import QtQuick
import Kolta.Ui
import Kolta.Screens

Item {
    id: bar

    property string place                   // "3 / 7"
    property string size
    property string date                    // below the place
    property color buttonGround: Qt.alpha("black", 0.45)
    signal closed()

    height: 64

    ViewerShade {                           // an enlarged picture lies under the window's buttons, too
        anchors.fill: parent
        rotation: 180
    }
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
    Rectangle {
        anchors { right: close.left; rightMargin: 4; verticalCenter: close.verticalCenter }
        visible: bar.size !== ""
        width: sizeText.width + 16
        height: 24
        radius: 12
        color: Qt.alpha("black", 0.45)

        Text {
            id: sizeText
            anchors.centerIn: parent
            text: bar.size
            color: Qt.alpha("white", 0.5)
            font.pixelSize: 13
        }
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
