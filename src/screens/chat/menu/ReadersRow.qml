import QtQuick
import Kolta.Ui
import Kolta.Screens

// How many have read the message, and the first of them.
Item {
    id: row

    required property MessageReaders readers
    readonly property int people: readers.first.length

    Icon {
        id: sign
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        name: "done_all"
        size: 14
        color: row.people > 0 ? Theme.accentColor : Theme.textSecondaryColor
    }
    Label {
        x: sign.x + sign.width + 8
        width: arrow.x - x - 6 - (row.people > 0 ? faces.width + 8 : 0)
        anchors.verticalCenter: parent.verticalCenter
        text: row.readers.title
        font.pixelSize: 13
    }
    OverlappingFaces {
        id: faces
        x: arrow.x - width - 6
        width: Math.min(row.people, 4) * 16 + 6
        anchors.verticalCenter: parent.verticalCenter
        people: row.readers.first
        size: 20
        edge: 1.5
        letterSize: 9
    }
    Icon {
        id: arrow
        x: row.width - width - 12
        anchors.verticalCenter: parent.verticalCenter
        name: "chevron_right"
        size: 16
        color: Theme.textSecondaryColor
    }
}
