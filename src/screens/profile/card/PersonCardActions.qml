import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with a person at once; with one who is no contact, only to make them one.
Column {
    id: actions

    required property PersonCard card
    readonly property cardLook look: card.look

    spacing: 16

    ProfileActionRow {
        width: parent.width
        visible: actions.look.canWrite || actions.look.canCall || actions.look.canCallWithVideo || actions.look.canMute

        ProfileActionTile {
            objectName: "writeTile"
            visible: actions.look.canWrite
            icon: "chat_bubble_outline"
            label: Texts.writeToPerson
            onClicked: actions.card.write()
        }
        ProfileActionTile {
            id: call
            objectName: "callTile"
            visible: actions.look.canCall
            icon: "call"
            label: Texts.callPerson
            onClicked: {
                if (actions.look.phone !== "")
                    Navigator.showPopup("PhoneCallMenu", { card: actions.card, below: call })
                else
                    actions.card.call("audio")
            }
        }
        ProfileActionTile {
            objectName: "videoTile"
            visible: actions.look.canCallWithVideo
            icon: "videocam"
            label: Texts.callPersonWithVideo
            onClicked: actions.card.call("video")
        }
        ProfileActionTile {
            objectName: "muteTile"
            visible: actions.look.canMute
            icon: actions.look.isMuted ? "notifications_off" : "notifications_none"
            label: actions.look.isMuted ? Texts.unmutePerson : Texts.mutePerson
            onClicked: actions.card.toggleMute()
        }
    }
    Item {
        width: parent.width
        height: 40
        visible: actions.look.canBeAdded

        Pressable {
            objectName: "addContactButton"
            anchors.centerIn: parent
            width: words.implicitWidth + 40
            height: parent.height
            visible: !actions.card.isAdded
            radius: 20
            Accessible.role: Accessible.Button
            Accessible.name: words.text
            onClicked: actions.card.addContact()

            Rectangle {
                z: -1
                anchors.fill: parent
                radius: parent.radius
                color: Theme.accentColor
            }
            Label {
                id: words
                anchors.centerIn: parent
                visible: !actions.card.isAdding
                text: Texts.addToContacts
                color: Theme.onAccentColor
                font { pixelSize: 14; weight: 600 }
            }
            HoneycombLoader {
                anchors.centerIn: parent
                visible: actions.card.isAdding
                size: 18
                strokeWidth: 2
                colors: [words.color, words.color]
            }
        }
        Row {
            anchors.centerIn: parent
            visible: actions.card.isAdded
            spacing: 6

            Icon {
                name: "check"
                size: 16
                color: Theme.accentTextColor
            }
            Label {
                objectName: "contactAsked"
                text: actions.look.hasAsked ? Texts.addToContacts : Texts.requestSent
                color: Theme.accentTextColor
                font.pixelSize: 13
            }
        }
    }
    Label {
        objectName: "requestPending"
        width: parent.width
        visible: actions.look.wasAsked
        text: Texts.requestSent
        color: Theme.warningColor
        font { pixelSize: 14; weight: 500 }
        horizontalAlignment: Text.AlignHCenter
    }
}
