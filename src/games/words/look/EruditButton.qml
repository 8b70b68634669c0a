import QtQuick
import Kolta.Ui

// The green button that makes a move.
Button {
    implicitHeight: 48
    radius: 10
    opacity: 1
    color: Qt.alpha(EruditColors.green, enabled ? 1 : 0.35)
    textColor: Qt.alpha("white", enabled || !Theme.dark ? 1 : 0.6)
    font { pixelSize: 17; weight: 800; letterSpacing: 0.5 }
}
