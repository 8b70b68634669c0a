import QtQuick
import Kolta.Ui

Pressable {
    id: item

    property alias text: label.text
    property alias font: label.font
    property string icon
    property bool isDanger: false
    readonly property color textColor: isDanger ? Theme.dangerColor : Theme.foregroundColor

    width: parent ? parent.width : implicitWidth
    implicitWidth: label.implicitWidth + label.x + 20
    implicitHeight: 40
    opacity: enabled ? 1 : 0.4
    hasFocusRing: false
    Accessible.role: Accessible.MenuItem
    Accessible.name: text
    onClicked: parent.menu.close()          // before what the item does: that may open the next thing

    Icon {
        x: 14
        anchors.verticalCenter: parent.verticalCenter
        visible: item.icon !== ""
        name: item.icon
        size: 20
        color: item.isDanger ? item.textColor : Theme.textSecondaryColor
    }
    Label {
        id: label
        x: item.icon !== "" ? 46 : 16
        width: item.width - x - 12
        anchors.verticalCenter: parent.verticalCenter
        color: item.textColor
        font.pixelSize: 14
    }
}
