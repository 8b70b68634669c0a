import QtQuick
import Kolta.Ui

// Another way, in small letters.
TextButton {
    anchors.horizontalCenter: parent.horizontalCenter
    implicitHeight: 30
    textColor: Theme.textSecondaryColor
    font { pixelSize: 13; underline: true; weight: 400 }
}
