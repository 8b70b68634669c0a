import QtQuick
import Kolta.Ui
import Kolta.Screens

// When a message was written, whether it was changed since, and how far an own one got.
Item {
    id: line

    required property MessageRowItem row
    property messageLook look: row.look

    implicitWidth: time.x + time.width + (sign.visible ? 4 + sign.width : 0)
    implicitHeight: Math.max(time.height, sign.visible ? sign.height : 0)
    baselineOffset: time.y + time.baselineOffset

    Text {
        id: edited
        visible: line.look.isEdited
        anchors.baseline: time.baseline
        text: Texts.edited
        color: Theme.textSecondaryColor
        font.pixelSize: 11
    }
    Text {
        id: time
        x: edited.visible ? edited.width + 4 : 0
        anchors.verticalCenter: parent.verticalCenter
        text: line.look.time
        color: Theme.textSecondaryColor
        font.pixelSize: 12
    }
    DeliverySign {
        id: sign
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        visible: line.look.isMine
        status: line.look.status
        onRetried: line.row.messages.retry(line.row.recordId)
    }
}
