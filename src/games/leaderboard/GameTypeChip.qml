import QtQuick
import Kolta.Ui
import Kolta.Screens

// One of the games whose winners can be shown, on the table's green header.
Pressable {
    id: chip

    property alias text: label.text
    property bool isShown: false

    width: label.width + 32
    height: 36
    radius: 18
    Accessible.role: Accessible.PageTab
    Accessible.name: text
    Accessible.checked: isShown

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: chip.radius
        color: Qt.alpha("white", chip.isShown ? 1 : 0.16)
        Behavior on color { ColorAnimation { duration: Motion.ms(200) } }
    }
    RichText {
        id: label
        anchors.centerIn: parent
        color: chip.isShown ? GameColors.green : "white"
        font { pixelSize: 14; weight: 600 }
        Behavior on color { ColorAnimation { duration: Motion.ms(200) } }
    }
}
