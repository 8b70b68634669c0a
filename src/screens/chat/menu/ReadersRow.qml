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
    Item {
        id: faces
        x: arrow.x - width - 6
        width: Math.min(row.people, 4) * 16 + 6
        height: 20
        anchors.verticalCenter: parent.verticalCenter

        Repeater {
            model: row.readers.first

            Rectangle {                     // the edge
                x: 14 * index
                width: 20
                height: 20
                radius: 10
                color: Theme.cardColor

                AvatarCircle {
                    anchors.centerIn: parent
                    size: 17
                    radius: 8.5
                    color: Qt.tint(Theme.cardColor, Qt.alpha(Theme.textSecondaryColor, 0.3))
                    url: modelData.avatarUrl
                    name: modelData.name
                    letterSize: 9
                }
            }
        }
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
