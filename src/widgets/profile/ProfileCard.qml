import QtQuick
import Kolta.Ui

// Rows on one plate, with hairlines between those that can be seen. Without any it takes no place.
RoundedClip {
    id: card

    property real dividerInset: 52          // where the rows' text begins
    default property alias rows: column.data

    implicitWidth: 300
    implicitHeight: column.height
    radius: 16

    Rectangle {
        anchors.fill: parent
        color: Theme.cardColor
    }
    Column {
        id: column
        width: parent.width
        spacing: 1
    }
    Repeater {
        model: column.visibleChildren
        delegate: Hairline {
            required property Item modelData

            x: card.dividerInset
            y: modelData.y - 1
            width: card.width - x
            visible: modelData.y > 0 && modelData.height > 0
        }
    }
}
