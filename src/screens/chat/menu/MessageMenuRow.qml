import QtQuick
import Kolta.Ui
import Kolta.Screens

Pressable {
    id: row

    property messageMenuItem item
    property MessageReaders readers         // they take the place of icon and label
    property real iconSize: 16
    property real space: 12                 // beside the icon
    property real gap: 10                   // between icon and label
    property real textSize: 13
    property string text: item.label
    property color iconColor: textColor
    readonly property bool isOutlined: IconFont.isFilled(item.icon)       // all icons of menus are lines
    readonly property color textColor: item.isDanger ? Theme.dangerColor : Theme.foregroundColor

    implicitWidth: label.x + label.implicitWidth + space
    height: 36
    radius: 4
    hasFocusRing: false
    Accessible.role: Accessible.MenuItem
    Accessible.name: readers ? readers.title : text

    Loader {
        anchors.fill: parent
        active: row.readers !== null
        sourceComponent: ReadersRow { readers: row.readers }
    }
    Icon {
        x: row.space
        anchors.verticalCenter: parent.verticalCenter
        visible: row.readers === null && !row.isOutlined
        name: row.item.icon
        size: row.iconSize
        color: row.iconColor
    }
    Loader {
        x: row.space
        anchors.verticalCenter: parent.verticalCenter
        active: row.isOutlined
        sourceComponent: OutlinedIcon {
            name: row.item.icon
            size: row.iconSize
            color: row.iconColor
        }
    }
    Label {
        id: label
        x: row.space + row.iconSize + row.gap
        width: row.width - x - row.space
        anchors.verticalCenter: parent.verticalCenter
        text: row.text
        color: row.textColor
        font.pixelSize: row.textSize
    }
}
