import QtQuick
import Kolta.Ui

Rectangle {
    objectName: "splash"
    color: Theme.scaffoldBackgroundColor

    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
    Column {
        anchors { centerIn: parent; verticalCenterOffset: titleBar.height / 2 }
        spacing: 24
        Label {
            anchors { horizontalCenter: parent.horizontalCenter; horizontalCenterOffset: font.letterSpacing / 2 }
            text: "KOLTA"
            font { pixelSize: 48; weight: 200; letterSpacing: 12 }
        }
        HoneycombLoader {
            anchors.horizontalCenter: parent.horizontalCenter
            size: 24
            strokeWidth: 3
            movesWithoutFocus: true         // a keyring asks for its password
        }
    }
}
