import QtQuick
import Kolta.Ui

// A button that is only its text.
Button {
    implicitWidth: Math.max(64, contentWidth + 24)
    implicitHeight: 36
    color: "transparent"
    textColor: Theme.secondaryColor
    font { pixelSize: 14; weight: 500 }
    radius: 10
}
