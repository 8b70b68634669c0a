import QtQuick
import Kolta.Ui
import Kolta.Screens

// The members of a group on one card, however long that gets: only the rows in sight are made.
RoundedBox {
    id: card

    property var record                     // the group's
    property int requestCount: 0            // of those who wait to be let in, for who decides about them
    property real sightTop: 0               // what can be seen of the card
    property real sightHeight: 0
    required property GroupQuestion question
    signal addingWanted()
    signal requestsWanted()

    readonly property int pitch: 61         // a row and its hairline
    readonly property real listTop: requests.visible ? requests.height + 1 : 0
    // Two more rows at each end, for the keyboard to go on to.
    readonly property int rowsInSight: Math.ceil(sightHeight / pitch) + 5
    readonly property int firstInSight: Math.max(0, Math.min(Math.floor((sightTop - listTop) / pitch) - 2, members.count - rowsInSight))

    function look() { members.setSight(firstInSight, rowsInSight) }
    function askToRemove(name, userId) {
        question.ask(Texts.removeMemberQuestion.arg(name), Texts.remove, () => memberActions.remove(userId))
    }
    function showSheet(place) {
        sheet.active = true
        sheet.item.show(members.at(place))
    }

    implicitHeight: adding.y + adding.height
    radius: 16
    color: Theme.cardColor
    onFirstInSightChanged: look()
    onRowsInSightChanged: look()
    Component.onCompleted: look()

    component RowLine: Hairline {
        x: 66
        y: -1
        width: parent.width - x
    }
    GroupMembers {
        id: members
        record: card.record
    }
    MemberActions {
        id: memberActions
        record: card.record
    }
    PopupLoader {
        id: sheet
        sourceComponent: MemberSheet {
            actions: memberActions
            onRemovalWanted: (name, userId) => card.askToRemove(name, userId)
        }
    }
    RoundedClip {
        id: requests
        width: parent.width
        height: 50
        visible: card.requestCount > 0
        corners: Qt.vector4d(card.radius, card.radius, 0, 0)

        ProfileNavRow {
            objectName: "requestsRow"
            title: Texts.joinRequests
            iconItem: Rectangle {
                anchors.centerIn: parent
                width: Math.max(22, waiting.width + 8)
                height: 22
                radius: 11
                color: Theme.warningColor

                Label {
                    id: waiting
                    objectName: "requestCount"
                    anchors.centerIn: parent
                    text: card.requestCount
                    color: Theme.onAccentColor
                    font { pixelSize: 11; weight: 700 }
                }
            }
            onClicked: card.requestsWanted()
        }
    }
    Repeater {
        model: members.inSight

        RoundedClip {
            id: place

            required property memberSeat record

            y: card.listTop + record.member.place * card.pitch
            width: card.width
            height: card.pitch - 1
            corners: y === 0 ? Qt.vector4d(card.radius, card.radius, 0, 0) : Qt.vector4d(0, 0, 0, 0)
            clip: false

            RowLine { visible: place.y > 0 }
            MemberRow {
                anchors.fill: parent
                member: place.record.member
                onClicked: card.showSheet(member.place)
            }
        }
    }
    Item {
        id: adding
        y: card.listTop + members.count * card.pitch
        width: parent.width
        height: 50

        RowLine { visible: adding.y > 0 }
        RoundedClip {
            anchors.fill: parent
            corners: Qt.vector4d(0, 0, card.radius, card.radius)

            ProfileNavRow {
                objectName: "addMembersRow"
                icon: "person_add_alt"
                iconColor: Theme.accentColor
                title: Texts.addMembers
                onClicked: card.addingWanted()
            }
        }
    }
}
