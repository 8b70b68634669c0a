import QtQuick
import Kolta.Ui
import Kolta.Screens

// What a sheet or page of the games leads to: filled while it can be pressed, else grey.
Button {
    property bool isAllowed: true
    property color fill: GameColors.green

    enabled: isAllowed && !isBusy
    opacity: 1
    color: isAllowed || isBusy ? fill : Qt.alpha(Theme.primaryColor, 0.2)
    textColor: isAllowed || isBusy ? "white" : Theme.textSecondaryColor
    Behavior on color { ColorAnimation { duration: Motion.ms(200) } }
}
