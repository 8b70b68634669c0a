import QtQuick

Item {
    width: parent ? parent.width : 0
    implicitHeight: 9

    Divider {
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter }
    }
}
