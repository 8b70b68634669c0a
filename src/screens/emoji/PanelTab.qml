import QtQuick
import Kolta.Ui

// A tile of a panel's strip.
Pressable {
    id: tab

    property real size: 42
    property bool isChosen: false
    property string icon
    property string label

    width: size
    height: size
    radius: 6
    pressMeaning: isChosen
    anchors.verticalCenter: parent ? parent.verticalCenter : undefined
    Accessible.role: Accessible.PageTab
    Accessible.name: label

    Rectangle {
        anchors.fill: parent
        radius: tab.radius
        color: Theme.selectedColor
        visible: tab.isChosen
    }
    Icon {
        anchors.centerIn: parent
        visible: name !== ""
        name: tab.icon
        size: 22
        color: tab.isChosen ? Theme.foregroundColor : Theme.textSecondaryColor
    }
}
