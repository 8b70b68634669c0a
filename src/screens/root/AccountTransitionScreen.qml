import QtQuick
import Kolta.Ui

// While one account leaves and another comes.
Rectangle {
    color: Theme.dark ? "#0e0e12" : "white"

    HoneycombLoader {
        anchors.centerIn: parent
        size: 28
        strokeWidth: 3
        colors: ["#32d74b"]
    }
}
