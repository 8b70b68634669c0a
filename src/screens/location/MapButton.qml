import QtQuick
import Kolta.Ui
import Kolta.Screens

IconButton {
    width: 44
    height: 44
    iconSize: 22

    MapPlate {
        z: -1
        anchors.fill: parent
        radius: height / 2
    }
}
