import QtQuick
import Kolta.Ui

// Another way, in small letters; or how long until it is open.
TextButton {
    property bool isOpen: true

    enabled: isOpen
    opacity: 1
    anchors.horizontalCenter: parent.horizontalCenter
    implicitHeight: 30
    textColor: Theme.textSecondaryColor
    font { pixelSize: 13; underline: isOpen; weight: 400 }
}
