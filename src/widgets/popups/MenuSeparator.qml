import QtQuick
import Kolta.Ui

Item {
    width: parent ? parent.width : 0
    implicitHeight: 9

    Rectangle {
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter }
        height: 1
        color: Theme.dividerColor
        opacity: 0.6
    }
}
