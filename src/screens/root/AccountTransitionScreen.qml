import QtQuick
import Kolta.Ui

// While one account leaves and another comes.
Rectangle {
    color: Theme.sheetBackgroundColor

    HoneycombLoader {
        anchors.centerIn: parent
        size: 28
        strokeWidth: 3
        colors: [Theme.accentColor]
    }
}
