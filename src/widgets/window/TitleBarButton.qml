import QtQuick
import Kolta.Ui

Rectangle {
    id: button

    property alias icon: picture.name
    property string label                   // for those who can't see the icon
    property bool isClose: false
    property color iconColor: Theme.textSecondaryColor
    signal clicked()

    width: 46
    height: 32
    Accessible.role: Accessible.Button
    Accessible.name: label
    Accessible.onPressAction: clicked()
    color: !hover.hovered ? "transparent" : isClose ? Theme.closeWindowColor : Theme.selectedColor

    Icon {
        id: picture
        anchors.centerIn: parent
        size: 16
        color: button.isClose && hover.hovered ? "white" : button.iconColor
    }
    HoverHandler {                          // an area takes itself for hovered when it is uncovered in a hidden window
        id: hover
    }
    MouseArea {
        property string pressMeaning: button.icon
        anchors.fill: parent
        onClicked: button.clicked()
    }
}
