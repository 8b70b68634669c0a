import QtQuick
import Kolta.Ui
import Kolta.Screens

Rectangle {
    id: root

    property var looks: []
    property var pressed

    objectName: "tiles"
    color: Theme.surfaceColor

    Grid {
        anchors { fill: parent; margins: 4 }
        columns: 5
        spacing: 2

        Repeater {
            model: root.looks.length
            StickerTile {
                required property int index
                objectName: "tile" + index
                look: root.looks[index]
                width: 68
                height: 68
                onClicked: root.pressed = index
            }
        }
    }
}
