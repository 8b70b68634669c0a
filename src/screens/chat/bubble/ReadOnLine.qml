import QtQuick
import Kolta.Ui
import Kolta.Screens

// Under a very long text, which is shown a part at a time.
ContentItem {
    id: line

    implicitWidth: button.implicitWidth
    implicitHeight: button.height

    TextButton {
        id: button
        objectName: "readOnButton"
        x: -12                              // its words begin where the text does
        text: Texts.readOn
        textColor: Theme.accentTextColor
        onClicked: line.row.messages.readOn(line.row.recordId)
    }
}
