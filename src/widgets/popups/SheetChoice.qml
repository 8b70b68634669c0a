import QtQuick
import Kolta.Ui

// One of a sheet's answers, if need be with a line that explains it.
MenuItem {
    id: choice

    property alias hint: line.text

    implicitHeight: hint !== "" ? 48 + line.height : 48
    textOffset: hint !== "" ? -line.height / 2 : 0
    radius: 10
    iconSize: 22
    gap: 14
    font.pixelSize: 16
    Accessible.description: hint

    Label {
        id: line
        x: 50
        y: 36
        width: choice.width - x - 12
        visible: text !== ""
        color: Theme.textSecondaryColor
        font.pixelSize: 12
        wrapMode: Text.Wrap
    }
}
