import QtQuick
import Kolta.Ui
import Kolta.Screens

Pressable {
    id: view

    property mapRow row

    objectName: "mapRow_" + row.name
    height: 60
    radius: 16
    hasFocusRing: false
    pressMeaning: row.name
    Accessible.role: Accessible.Button
    Accessible.name: row.title

    Rectangle {
        id: disc
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        width: 40
        height: 40
        radius: 20
        color: Theme[view.row.color] ?? "transparent"

        Icon {
            anchors.centerIn: parent
            name: view.row.icon
            size: 22
            color: "white"
        }
    }
    Column {
        anchors {
            left: disc.right; leftMargin: 12
            right: counter.visible ? counter.left : parent.right; rightMargin: 12
            verticalCenter: parent.verticalCenter
        }
        spacing: 2

        Label {
            width: parent.width
            text: view.row.title
            font { pixelSize: 15; weight: 600 }
        }
        Label {
            objectName: view.objectName + "_subtitle"
            width: parent.width
            visible: text !== ""
            text: view.row.subtitle
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
    }
    Rectangle {
        id: counter
        anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
        width: 34
        height: 34
        radius: 17
        visible: view.row.remaining !== ""
        color: "transparent"
        border { width: 2; color: Theme.smartColor }

        Label {
            objectName: "mapRemaining"
            anchors.centerIn: parent
            text: view.row.remaining
            color: Theme.smartColor
            font { pixelSize: 12; weight: 700 }
        }
    }
}
