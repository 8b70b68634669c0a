import QtQuick
import Kolta.Ui
import Kolta.Screens

// When a message was written, whether it was changed since, and how far an own one got.
Item {
    id: line

    required property MessageRowItem row
    property messageLook look: row.look

    implicitWidth: time.x + time.width + (sign.active ? 4 + sign.width : 0)
    implicitHeight: Math.max(time.height, sign.height)
    baselineOffset: time.y + time.baselineOffset

    Loader {
        id: edited
        active: line.look.isEdited
        sourceComponent: Text {
            y: line.baselineOffset - baselineOffset
            text: Texts.edited
            color: Theme.textSecondaryColor
            font.pixelSize: 11
        }
    }
    Text {
        id: time
        x: edited.active ? edited.width + 4 : 0
        anchors.verticalCenter: parent.verticalCenter
        text: line.look.time
        color: Theme.textSecondaryColor
        font.pixelSize: 12
    }
    Loader {
        id: sign
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        active: line.look.isMine
        sourceComponent: DeliverySign {
            status: line.look.status
            onRetried: line.row.messages.retry(line.row.recordId)
        }
    }
}
