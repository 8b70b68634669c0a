import QtQuick
import Kolta.Ui
import Kolta.Screens

Pressable {
    id: row

    property messageMenuItem item
    property MessageReaders readers         // they take the place of icon and label
    readonly property bool isOutlined: item.name === "unpin"
    readonly property color textColor: item.isDanger ? Theme.dangerColor : Theme.foregroundColor

    height: 36
    radius: 4
    hasFocusRing: false
    Accessible.role: Accessible.MenuItem
    Accessible.name: readers ? readers.title : item.label

    Loader {
        anchors.fill: parent
        active: row.readers !== null
        sourceComponent: ReadersRow { readers: row.readers }
    }
    Icon {
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        visible: row.readers === null && !row.isOutlined
        name: row.item.icon
        size: 16
        color: row.textColor
    }
    Loader {
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        active: row.isOutlined
        sourceComponent: OutlinedIcon {
            name: row.item.icon
            size: 16
            color: row.textColor
        }
    }
    Label {
        x: 38
        width: row.width - x - 12
        anchors.verticalCenter: parent.verticalCenter
        text: row.item.label
        color: row.textColor
        font.pixelSize: 13
    }
}
