import QtQuick
import Kolta.Ui

// The message under the pointer while it is dragged to another chat.
RoundedBox {
    id: card

    property alias text: label.text
    property var messageIds                 // of what is dropped

    width: label.width + 24
    height: label.height + 16
    radius: 14
    opacity: 0.85
    color: Theme.draggedMessageColor
    shadowColor: Qt.alpha("black", 0.3)
    shadowOffset: 4
    shadowBlur: 12
    Drag.active: true
    Drag.keys: ["message"]

    Text {
        id: label
        x: 12
        y: 8
        width: Math.min(implicitWidth, 250 - 24)
        color: Theme.foregroundColor
        font.pixelSize: 13
        wrapMode: Text.Wrap
        maximumLineCount: 2
        elide: Text.ElideRight
        textFormat: Text.PlainText
    }
}
