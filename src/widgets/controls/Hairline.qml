import QtQuick
import Kolta.Ui

// Between the rows of a card: whole pixels of the screen, so that all are equally strong.
Rectangle {
    height: Math.floor(Screen.devicePixelRatio) / Screen.devicePixelRatio
    color: Qt.alpha(Theme.textSecondaryColor, 0.25)
}
