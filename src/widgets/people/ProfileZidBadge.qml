import QtQuick
import Kolta.Ui

// The icon of a row that shows a ZID.
Rectangle {
    id: badge

    property color rankColor

    implicitWidth: 22
    implicitHeight: 22
    radius: 6
    color: "transparent"
    border { width: 1.5; color: badge.rankColor }

    Label {
        anchors.centerIn: parent
        text: "ZID"
        color: badge.rankColor
        font { pixelSize: 8; weight: 700; letterSpacing: 0.5 }
    }
}
