import QtQuick
import Kolta.Ui

// Grey words across a GameSheet.
Label {
    width: parent.width
    leftPadding: 20
    rightPadding: 20
    bottomPadding: 4
    color: Theme.textSecondaryColor
    font.pixelSize: 13
    wrapMode: Text.Wrap
}
