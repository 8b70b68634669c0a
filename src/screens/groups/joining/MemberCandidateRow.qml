import QtQuick
import Kolta.Ui
import Kolta.Screens

// Somebody who can be picked for a group, below the heading of the section that begins with them. The list is one stop of
// Tab; the arrow keys go through it.
FocusScope {
    id: entry

    required property int index
    required property memberCandidate record
    signal toggled()

    height: person.y + person.height

    Loader {
        id: heading
        width: parent.width
        height: active ? 36 : 0
        active: entry.record.heading !== ""
        sourceComponent: Item {
            Divider {
                anchors { left: parent.left; right: parent.right; margins: 16; top: parent.top; topMargin: 4 }
                visible: entry.index > 0
            }
            Icon {
                id: globe
                x: 16
                anchors.verticalCenter: title.verticalCenter
                visible: !entry.record.isContact
                name: "public"
                size: 16
                color: Theme.textSecondaryColor
            }
            Label {
                id: title
                x: globe.visible ? 38 : 16
                anchors { bottom: parent.bottom; bottomMargin: 4 }
                text: entry.record.heading
                color: Theme.textSecondaryColor
                font { pixelSize: 13; weight: 600 }
            }
        }
    }
    PersonRow {
        id: person
        objectName: "candidate" + entry.record.userId
        y: heading.height
        width: parent.width
        radius: 10
        veilMargin: 4
        focus: true
        activeFocusOnTab: entry.ListView.isCurrentItem || activeFocus
        name: entry.record.name
        subtitle: entry.record.ownName
        avatarSize: 44
        avatarUrl: entry.record.avatarUrl
        Accessible.role: Accessible.CheckBox
        Accessible.checked: entry.record.isChosen
        onClicked: entry.toggled()

        Rectangle {
            id: mark

            property real filled: entry.record.isChosen ? 1 : 0

            width: 24
            height: 24
            radius: 12
            color: Qt.alpha(Theme.accentColor, filled)
            border { width: filled < 1 ? 2 : 0; color: Qt.tint(Theme.textSecondaryColor, mark.color) }
            Behavior on filled { NumberAnimation { duration: Motion.ms(200) } }

            Icon {
                anchors.centerIn: parent
                opacity: mark.filled
                name: "check"
                size: 16
                color: Theme.onAccentColor
            }
        }
    }
}
