import QtQuick
import Kolta.Ui

// What kind of file it is.
Rectangle {
    id: tile

    property alias icon: sign.name
    property color tint

    implicitWidth: 44
    implicitHeight: 44
    radius: 12
    color: Qt.alpha(tint, 0.16)

    Icon {
        id: sign
        anchors.centerIn: parent
        color: tile.tint
    }
}
