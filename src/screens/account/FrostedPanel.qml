import QtQuick
import Kolta.Ui
import Kolta.Screens

// A plate of frosted glass that is as high as its content.
Item {
    id: panel

    property Item backdrop
    property real padding: 24
    default property alias content: column.data

    implicitHeight: column.implicitHeight + 2 * padding

    FirstSight {
        id: sight
        anchors.fill: parent
    }
    RoundedClip {
        anchors.fill: parent
        radius: Theme.lite ? 0 : 20

        LiteBlur {
            anchors.fill: parent
            backdrop: sight.hasCome ? panel.backdrop : null     // a frame later: both for the first time take long without a graphics card
            sigma: 20
        }
    }
    Rectangle {
        anchors.fill: parent
        radius: 20
        color: Qt.alpha("white", Theme.dark ? 0.07 : 0.6)
        border { width: 1; color: Theme.dark ? Qt.alpha("white", 0.1) : Theme.dividerColor }
    }
    Column {
        id: column
        x: panel.padding
        y: panel.padding
        width: panel.width - 2 * panel.padding
        spacing: 16
    }
}
