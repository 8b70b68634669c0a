import QtQuick
import Kolta.Ui
import Kolta.Screens

// The top of a person's card: its buttons, their picture, their name, and whether they are there.
Column {
    id: head

    required property PersonCard card
    readonly property cardLook look: card.look

    component Line: Label {
        width: parent.width
        topPadding: 2
        horizontalAlignment: Text.AlignHCenter
    }

    Item {
        width: parent.width
        height: 52

        ProfileRoundIconButton {
            objectName: "closePersonCard"
            y: 4
            icon: "close"
            label: Texts.closePersonCard
            onClicked: head.card.finished()
        }
        ProfileRoundIconButton {
            id: more
            objectName: "personMore"
            anchors.right: parent.right
            y: 4
            visible: head.look.canSearch || head.look.chatId !== 0
            icon: "more_horiz"
            label: Texts.moreAboutPerson
            onClicked: menu.open()
        }
    }
    StoryAvatarRing {
        id: ring
        anchors.horizontalCenter: parent.horizontalCenter
        size: 122
        userId: head.look.userId

        AvatarCircle {
            id: avatar
            anchors.centerIn: parent
            size: 112
            radius: 56
            url: head.look.avatarUrl
            icon: head.look.isAuthorized ? "person" : "lock"
            iconSize: 40

            Pressable {
                objectName: "personAvatar"
                anchors.fill: parent
                visible: avatar.hasPicture || ring.hasStories
                radius: avatar.radius
                cursorShape: Qt.PointingHandCursor
                Accessible.role: Accessible.Button
                Accessible.name: ring.hasStories ? Texts.watchStoriesOfPerson : Texts.personPhoto
                onClicked: {
                    if (!ring.openStories())
                        Navigator.showPopup("LargeAvatar", { origin: avatar, url: avatar.url, size: 280 })
                }
            }
        }
    }
    NameWithStatus {
        anchors.horizontalCenter: parent.horizontalCenter
        topPadding: 12
        maximumWidth: head.width
        name: head.look.name
        person: head.look.wearer
    }
    Line {
        objectName: "personOwnName"
        visible: text !== ""
        text: head.look.ownName
        color: Qt.alpha(Theme.textSecondaryColor, 0.7)
        font.pixelSize: 14
    }
    Line {                                  // keeps its place while nobody knows
        objectName: "personPresence"
        text: head.look.presence
        color: head.look.isSmart ? Theme.smartColor : head.look.isOnline ? Theme.accentTextColor : Theme.textSecondaryColor
        font.pixelSize: 15
        wrapMode: Text.Wrap
    }
    PopupLoader {
        id: menu
        sourceComponent: Menu {
            radius: 12
            origin: more.mapToItem(null, more.width - 220, more.height + 4)

            MenuItem {
                objectName: "searchChatItem"
                visible: head.look.canSearch
                icon: "search"
                text: Texts.searchPersonChat
                onClicked: head.card.search()
            }
            MenuItem {
                objectName: "chatPinItem"
                implicitWidth: 220
                visible: head.look.chatId !== 0
                icon: head.look.hasPin ? "lock_open" : "lock_outline"
                text: head.look.hasPin ? Texts.unprotectPersonChat : Texts.protectPersonChat
                onClicked: Navigator.showPopup("ChatPinDialog", { chatId: head.look.chatId })
            }
        }
    }
}
