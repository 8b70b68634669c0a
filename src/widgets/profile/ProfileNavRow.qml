import QtQuick
import Kolta.Ui

// Leads from a card to another page, and may say how much there is.
Pressable {
    id: row

    property string icon
    property alias iconItem: iconPlace.data         // in place of the icon
    property color iconColor: Theme.textSecondaryColor
    property alias title: words.text
    property var count                              // undefined: it isn't told

    width: parent.width
    implicitHeight: 50
    hasFocusRing: false
    Accessible.role: Accessible.Button
    Accessible.name: title
    Accessible.description: number.text

    Item {
        id: iconPlace
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        width: 22
        height: 22
    }
    Icon {
        anchors.fill: iconPlace
        visible: iconPlace.children.length === 0
        name: row.icon
        size: 22
        color: row.iconColor
    }
    Label {
        id: words
        x: 52
        anchors.verticalCenter: parent.verticalCenter
        width: number.x - x - (number.width > 0 ? 8 : 0)
        font.pixelSize: 16
    }
    Label {
        id: number
        anchors { right: chevron.left; rightMargin: 4; verticalCenter: parent.verticalCenter }
        text: row.count === undefined ? "" : String(row.count)
        color: Theme.textSecondaryColor
        font.pixelSize: 15
    }
    ProfileChevron {
        id: chevron
        anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
    }
}
