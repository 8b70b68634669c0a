import QtQuick
import Kolta.Ui
import Kolta.Screens

// The one thing that a form is for.
Button {
    readonly property bool isDim: !enabled && !isBusy

    objectName: "submitButton"
    width: parent.width
    height: 48
    opacity: 1
    color: Qt.alpha(Theme.accentColor, isDim ? 0.4 : 1)
    textColor: isDim ? Qt.alpha(Theme.foregroundColor, 0.5) : Theme.onAccentColor
}
