import QtQuick
import Kolta.Ui
import Kolta.Screens

// The person or group that the text names by a public address. Nothing is shown before the service has said who that is.
ContentItem {
    id: item

    property string content                 // the handle
    property bool isReady: false
    property real shown: link.isKnown ? 1 : 0
    readonly property linkedPlace place: link.place

    implicitWidth: shown * card.width
    implicitHeight: shown * (card.height + 8)
    clip: shown < 1
    Component.onCompleted: isReady = true
    Behavior on shown {
        enabled: item.isReady
        NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutCubic }
    }

    ShortLink {
        id: link
        handle: item.content
    }
    Pressable {
        id: card

        readonly property real room: item.maximumWidth - 20 - 24 - (sign.width > 0 ? sign.width + 8 : 0)

        objectName: "shortLinkCard"
        y: 8
        width: sign.x + sign.width + 10
        height: Math.max(names.height, sign.height) + 16
        visible: link.isKnown
        radius: 10
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: item.place.name
        Accessible.description: item.place.invitation
        onClicked: {
            const visits = item.row.messages.visits
            if (visits.visit(item.place))
                return
            if (item.place.isPerson)
                Navigator.showPopup("UserProfileDialog", { subject: visits.cardOf(item.place) })
            else
                Navigator.showPopup("JoinDialog", { visits: visits, place: item.place })
        }

        RoundedBox {
            z: -1
            anchors.fill: parent
            radius: card.radius
            color: Qt.alpha(Theme.scaffoldBackgroundColor, 0.5)
            borderColor: Theme.dividerColor
            borderWidth: 0.5
        }
        Icon {
            x: 10
            anchors.verticalCenter: parent.verticalCenter
            name: item.place.isPerson ? "person" : item.place.isPublic ? "lock_open" : "lock"
            size: 16
            color: Theme.textSecondaryColor
        }
        Column {
            id: names
            x: 34
            anchors.verticalCenter: parent.verticalCenter

            RichText {
                width: Math.min(implicitWidth, card.room)
                text: item.place.name
                color: Theme.foregroundColor
                font { pixelSize: 13; weight: 600 }
                maximumLineCount: 1
            }
            Label {
                width: Math.min(implicitWidth, card.room)
                visible: text !== ""
                text: item.place.members
                color: Theme.textSecondaryColor
                font.pixelSize: 11
            }
        }
        Item {
            id: sign

            readonly property bool isGreen: item.place.isPerson || item.place.isPublic
            readonly property bool isPill: item.place.invitation !== ""

            x: names.x + names.width + 8
            anchors.verticalCenter: parent.verticalCenter
            width: isPill ? invitation.implicitWidth + 16 : item.place.isMember ? 12 : invitation.implicitWidth
            height: isPill ? invitation.implicitHeight + 6 : 12

            Rectangle {
                anchors.fill: parent
                visible: sign.isPill
                radius: 8
                color: Qt.alpha(invitation.color, 0.15)
            }
            Label {
                id: invitation
                anchors.centerIn: parent
                visible: !item.place.isMember
                text: sign.isPill ? item.place.invitation : Texts.hasAskedToJoin
                color: sign.isPill && sign.isGreen ? Theme.accentTextColor : Theme.textSecondaryColor
                font { pixelSize: 11; weight: sign.isPill ? 600 : 500 }
            }
            Icon {
                anchors.centerIn: parent
                visible: item.place.isMember
                name: "arrow_forward_ios"
                size: 12
                color: Theme.textSecondaryColor
            }
        }
    }
}
