import QtQuick
import Kolta.Ui

// A file that is about to be sent.
Item {
    id: row

    property alias leading: leadingPlace.data
    property alias name: name.text
    property alias sizeText: size.text

    implicitHeight: Math.max(44, lines.height) + 20

    Item {
        id: leadingPlace
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        width: 44
        height: 44
    }
    Column {
        id: lines
        anchors { left: leadingPlace.right; leftMargin: 12; right: parent.right; rightMargin: 14; verticalCenter: parent.verticalCenter }
        spacing: 2
        Label {
            id: name
            width: parent.width
            font { pixelSize: 15; weight: 500 }
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
        Label {
            id: size
            width: parent.width
            visible: text !== ""
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
    }
}
