import QtQuick
import Kolta.Ui
import Kolta.Screens

TextButton {
    objectName: "makerCredit"
    anchors.horizontalCenter: parent.horizontalCenter
    text: WebPages.makerCredit
    textColor: Theme.textSecondaryColor
    font { pixelSize: 12; weight: 400 }
    Accessible.role: Accessible.Link
    onClicked: WebPages.openMaker()
}
