import QtQuick
import Kolta.Ui
import Kolta.Screens

// More messages are coming.
ContentItem {
    implicitHeight: 24 + 32

    HoneycombLoader {
        anchors.centerIn: parent
        size: 24
        strokeWidth: 2
        colors: [Theme.textSecondaryColor, Theme.textSecondaryColor]
    }
}
