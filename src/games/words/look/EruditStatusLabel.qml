import QtQuick
import Kolta.Ui

// One line below the rack, which shrinks until it fits.
Label {
    color: EruditColors.statusText
    font { pixelSize: 14; weight: 600 }
    fontSizeMode: Text.HorizontalFit
    minimumPixelSize: 8
    horizontalAlignment: Text.AlignHCenter
    verticalAlignment: Text.AlignVCenter
}
