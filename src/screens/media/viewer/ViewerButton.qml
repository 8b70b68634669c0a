import QtQuick
import Kolta.Ui

// What can be done with the picture or film that fills the window.
Pressable {
    id: button

    property alias icon: picture.name
    property string text
    property bool isDanger: false
    property color color: isDanger ? Theme.dangerOnPictureColor : "white"
    property bool isBusy: false
    property color ground: Qt.alpha("white", 0.14)

    implicitWidth: line.width + 28
    implicitHeight: 40
    radius: height / 2
    enabled: !isBusy
    pressMeaning: icon
    Accessible.role: Accessible.Button
    Accessible.name: text

    Rectangle {
        anchors.fill: parent
        z: -1
        radius: button.radius
        color: button.ground
    }
    Row {
        id: line
        anchors.centerIn: parent
        spacing: 6

        Item {
            anchors.verticalCenter: parent.verticalCenter
            width: button.isBusy ? 18 : 20
            height: width

            Icon {
                id: picture
                anchors.centerIn: parent
                visible: !button.isBusy
                size: 20
                color: button.color
            }
            Loader {
                anchors.centerIn: parent
                active: button.isBusy
                sourceComponent: HoneycombLoader {
                    size: 24
                    strokeWidth: 2
                    colors: [button.color, button.color]
                }
            }
        }
        Text {
            anchors.verticalCenter: parent.verticalCenter
            visible: text !== ""
            text: button.text
            color: button.color
            font { pixelSize: 13; weight: 500 }
        }
    }
}
