import QtQuick
import Kolta.Ui

Pressable {
    id: item

    property alias text: label.text
    property alias font: label.font
    property string icon
    property bool isDanger: false
    readonly property bool isIconOutlined: IconFont.isFilled(icon)        // all icons of menus are lines
    property real iconSize: 20
    property real gap: 12
    property real textOffset: 0             // downwards
    property color textColor: isDanger ? Theme.dangerColor : Theme.foregroundColor
    property color iconColor: isDanger ? textColor : Theme.textSecondaryColor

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
        visible: item.icon !== "" && !item.isIconOutlined
        name: item.icon
        size: item.iconSize
        color: item.iconColor
    }
    Loader {
        id: outline
        x: 14
        anchors.verticalCenter: parent.verticalCenter
        active: item.isIconOutlined
        sourceComponent: OutlinedIcon {
            name: outline.parent.icon
            size: outline.parent.iconSize
            color: outline.parent.iconColor
        }
    }
    Label {
        id: label
        x: item.icon !== "" ? 14 + item.iconSize + item.gap : 16
        width: item.width - x - 12
        anchors { verticalCenter: parent.verticalCenter; verticalCenterOffset: item.textOffset }
        color: item.textColor
        font.pixelSize: 14
    }
}
