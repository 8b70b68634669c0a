import QtQuick
import Kolta.Ui
import Kolta.Screens

// A round button of frosted glass over the board.
IconButton {
    property alias backdrop: glass.backdrop

    width: 44
    height: 44
    iconSize: 22

    BattleGlass { id: glass }
}
