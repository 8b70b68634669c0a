import QtQuick
import Kolta.Ui

// Stands in the rack's place for who only watches.
Rectangle {
    id: bar

    property alias text: line.text
    signal leaving()

    implicitHeight: exit.height + 28
    color: EruditColors.panel

    RichText {
        id: eyes
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        text: "👀"
        font.pixelSize: 20
    }
    RichText {
        id: line
        objectName: "eruditWatching"
        anchors { left: eyes.right; leftMargin: 10; right: exit.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
        font { pixelSize: 14; weight: 600 }
        maximumLineCount: 2
    }
    TextButton {
        id: exit
        objectName: "eruditExitButton"
        anchors { right: parent.right; rightMargin: 20; verticalCenter: parent.verticalCenter }
        text: Texts.eruditExit
        textColor: EruditColors.greenSign
        onClicked: bar.leaving()
    }
}
