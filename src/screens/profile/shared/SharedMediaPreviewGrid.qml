import QtQuick
import Kolta.Ui
import Kolta.Screens

// A few of a chat's pictures and films in one row.
RoundedClip {
    id: preview

    property alias items: cells.model
    readonly property real side: (width - 8) / 3
    signal opened(var attachmentId)
    signal held(var attachmentId)

    implicitHeight: side + 4
    radius: 10

    Row {
        padding: 2
        spacing: 2

        Repeater {
            id: cells

            SharedMediaCell {
                required property int index

                objectName: "sharedPreview" + index
                width: preview.side
                height: preview.side
                onClicked: preview.opened(record.id)
                onMarked: preview.held(record.id)
            }
        }
    }
}
