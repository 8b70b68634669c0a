import QtQuick
import Kolta.Ui
import Kolta.Screens

// The one thing that a form is for.
Button {
    objectName: "submitButton"
    width: parent.width
    height: 48
    color: Theme.accentColor
    textColor: "white"
}
