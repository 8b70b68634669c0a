import Kolta.Ui

// What can be done with the value of a tile, at its end.
IconButton {
    iconSize: 20
    color: Theme.textSecondaryColor
}
