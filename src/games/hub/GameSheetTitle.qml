import QtQuick
import Kolta.Ui

// The first line of a GameSheet. Its children stand at its end.
Item {
    property alias text: title.text
    default property alias trailing: end.data

    width: parent.width
    height: 56

    RichText {
        id: title
        x: 20
        y: 20
        width: end.x - x - 8
        color: Theme.foregroundColor
        font { pixelSize: 18; weight: 700 }
        maximumLineCount: 1
    }
    Row {
        id: end
        anchors { right: parent.right; rightMargin: 20; verticalCenter: title.verticalCenter }
    }
}
