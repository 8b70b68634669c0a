import QtQuick
import Kolta.Ui

// A few words over media that fill the window.
Rectangle {
    property alias text: label.text

    implicitWidth: label.implicitWidth + 28
    implicitHeight: 32
    radius: 16
    color: Qt.alpha("white", 0.14)

    Label {
        id: label
        anchors.centerIn: parent
        color: "white"
        font { pixelSize: 13; weight: 500 }
    }
}
