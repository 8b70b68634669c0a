import QtQuick
import Kolta.Ui

Rectangle {
    id: button

    property alias icon: picture.name
    property bool isClose: false
    signal clicked()

    width: 46
    height: 32
    color: !area.containsMouse ? "transparent" : isClose ? Theme.closeWindowColor : Theme.selectedColor

    Icon {
        id: picture
        anchors.centerIn: parent
        size: 16
        color: button.isClose && area.containsMouse ? "white" : Theme.textSecondaryColor
    }
    MouseArea {
        id: area
        anchors.fill: parent
        hoverEnabled: true
        onClicked: button.clicked()
    }
}
