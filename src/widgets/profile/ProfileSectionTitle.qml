import QtQuick
import Kolta.Ui

// Names the cards below it.
Label {
    leftPadding: 16
    color: Theme.textSecondaryColor
    font { pixelSize: 13; letterSpacing: 0.3 }
}
