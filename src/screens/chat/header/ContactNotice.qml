import QtQuick
import Kolta.Ui
import Kolta.Screens

// Above the place to write: the other side has just become a contact.
Item {
    id: notice

    property alias record: contact.record
    readonly property alias isShown: contact.isAnnounced

    height: visible ? plate.height + 8 : 0

    NewContact {
        id: contact
    }
    PointerShield { anchors.fill: parent }
    Rectangle {
        id: plate
        objectName: "contactNotice"
        anchors { left: parent.left; right: parent.right; leftMargin: 14; rightMargin: 14 }
        height: label.height + 24
        radius: 16
        color: Theme.cardColor
        opacity: notice.isShown ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Motion.ms(400) } }

        Icon {
            x: 14
            anchors.verticalCenter: parent.verticalCenter
            name: "person_add"
            size: 18
            color: Theme.accentColor
        }
        Label {
            id: label
            x: 40
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - x - 14
            text: Texts.contactAdded
            color: Theme.accentTextColor
            font.pixelSize: 14
        }
    }
}
