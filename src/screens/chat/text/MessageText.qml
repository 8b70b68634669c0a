import QtQuick
import Kolta.Ui
import Kolta.Screens

// The text of a message, from messageText() or jumboText(). One with blocks of code is shown by MessageBlocks.
RichText {
    property messageText content

    runs: content.runs
    font.pixelSize: content.fontSize
    selectable: true
    Accessible.role: Accessible.StaticText
    Accessible.name: text
    onLinkActivated: link => LinkOpener.open(link)
}
