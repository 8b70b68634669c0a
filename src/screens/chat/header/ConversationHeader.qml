import QtQuick
import Kolta.Ui
import Kolta.Screens

// The head of an open chat: the way back, whom one talks to, and whether they are there.
Item {
    id: header

    property alias record: head.record
    property bool canGoBack: false
    property real textScale: 1
    readonly property real growth: Math.max(0, textScale - 1)
    readonly property headerLook look: head.look
    signal back()
    signal searchWanted()
    signal messageWanted(var messageId)

    component ProfileDoor: Pressable {
        property bool opensStories: false

        visible: !header.look.isSelfChat
        radius: height / 2
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: header.look.title
        onClicked: opensStories ? ring.openStories() : head.openProfile()
    }

    implicitHeight: 56 + 30 * growth

    ConversationHead {
        id: head
        onSearchWanted: header.searchWanted()
        onMessageWanted: messageId => header.messageWanted(messageId)
        onGroupPageWanted: group => Navigator.push("GroupInfoScreen", { record: group }, wish => {
            if (wish?.search)
                header?.searchWanted()
            else if (wish?.messageId)
                header?.messageWanted(wish.messageId)
        })
    }
    PointerShield {
        anchors { left: parent.left; top: parent.top; bottom: parent.bottom }
        width: pill.leftSide
    }
    PointerShield {
        anchors { right: parent.right; top: parent.top; bottom: parent.bottom }
        width: pill.rightSide
    }
    BackButton {
        id: backButton
        y: 5
        visible: header.canGoBack
        onClicked: header.back()
    }
    LockToggle {
        id: lockToggle
        objectName: "lockToggle"
        x: 57
        y: 10
        visible: lock.hasPin && !header.look.isSelfChat
        lock: ChatLock { record: head.record }
    }
    IconButton {
        id: searchButton

        readonly property bool isBesideLock: lockToggle.visible && backButton.visible      // else it has the edge

        objectName: "searchInChat"
        x: isBesideLock ? lockToggle.x + lockToggle.width + 4 : backButton.visible ? 50 : 0
        y: 8
        visible: header.width >= (isBesideLock ? 440 : 350)             // else the title needs the place
        icon: "search"
        iconSize: 22
        color: Theme.textSecondaryColor
        label: Texts.findInChat
        onClicked: header.searchWanted()

        Rectangle {                         // messages pass under it
            z: -1
            anchors.fill: parent
            radius: searchButton.radius
            color: Theme.composerButtonColor
        }
    }
    StoryAvatarRing {
        id: ring
        anchors.centerIn: avatar
        visible: avatar.visible
        size: 52
        userId: header.look.peerId
    }
    AvatarCircle {
        id: avatar
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        size: 46
        radius: 23
        url: header.look.avatarUrl
        name: header.look.title
        icon: header.look.avatarIcon
        letterSize: 18
        iconSize: 22
    }
    ProfileDoor {
        objectName: "chatAvatarButton"
        anchors.fill: avatar
        opensStories: ring.hasStories
        activeFocusOnTab: opensStories || activeFocus       // else the title leads there, too
    }
    Loader {                                // the user's own notes have no other place to be cleared from
        anchors.fill: avatar
        active: header.look.isSelfChat
        sourceComponent: NotesButton { chat: head }
    }
    Rectangle {
        id: pill

        readonly property real padding: 18 + 20 * header.growth
        readonly property real leftSide: Math.max(searchButton.visible ? searchButton.x + searchButton.width : 0,
                                                  lockToggle.visible ? lockToggle.x + lockToggle.width : 0, backButton.visible ? 46 : 0)
        readonly property real rightSide: badge.active && !badge.isInPlaceOfAvatar ? 88 : muted.visible ? 70 : 46
        readonly property real room: Math.min(header.growth > 0 ? 290 : 250,
                                              header.width - 2 * (Math.max(leftSide, rightSide) + 6))
        readonly property real markWidth: status.implicitWidth + (verified.visible ? 20 : 0) + joystick.width
        readonly property real textWidth: Math.min(Math.max(title.implicitWidth + markWidth, presence.implicitWidth),
                                                   room - 2 * padding)

        objectName: "chatTitle"
        anchors.horizontalCenter: parent.horizontalCenter
        width: textWidth + 2 * padding
        height: parent.height
        radius: height / 2
        color: Theme.composerButtonColor
        Behavior on width {
            enabled: presence.isChanging
            NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutCubic }
        }

        PointerShield { anchors.fill: parent }
        ProfileDoor {
            objectName: "chatTitleButton"
            anchors.fill: parent
        }
        Column {
            anchors.centerIn: parent
            spacing: presence.height > 0 ? 2 : 0

            Row {
                anchors.horizontalCenter: parent.horizontalCenter

                RichText {
                    id: title
                    objectName: "chatTitleText"
                    width: Math.min(implicitWidth, pill.textWidth - pill.markWidth)
                    text: header.look.title
                    color: header.look.isBright ? Theme.foregroundColor : Theme.textSecondaryColor
                    font { pixelSize: 16 * header.textScale; weight: 600 }
                    maximumLineCount: 1
                }
                LiveEmojiStatus {
                    id: status
                    anchors.verticalCenter: parent.verticalCenter
                    person: header.look.peer
                    color: title.color
                    opensPack: true
                }
                Icon {
                    id: verified
                    objectName: "verifiedMark"
                    anchors.verticalCenter: parent.verticalCenter
                    visible: header.look.isVerified
                    width: 20
                    leftPadding: 4
                    name: "verified"
                    size: 16
                    color: Theme.smartColor
                }
                GameJoystick {
                    id: joystick
                    anchors.verticalCenter: parent.verticalCenter
                    chatId: head.chatId
                    size: 17
                    idleOpacity: 0.45
                    leftPadding: 8
                    rightPadding: 4
                    opensGame: true
                }
            }
            PresenceText {
                id: presence
                objectName: "presenceText"
                width: pill.textWidth
                height: implicitHeight
                look: header.look
                textScale: header.textScale
            }
        }
    }
    LiveInChat {
        id: sharing
        chatId: head.chatId
    }
    Loader {
        id: badge

        readonly property bool isInPlaceOfAvatar: header.Window.width < 360

        anchors { right: parent.right; rightMargin: isInPlaceOfAvatar ? 0 : 54; verticalCenter: parent.verticalCenter }
        active: sharing.isAny
        sourceComponent: LiveLocationBadge {
            size: badge.isInPlaceOfAvatar ? 46 : 34
            onClicked: sharing.openMap()
        }
    }
    Icon {
        id: muted
        objectName: "mutedMark"
        anchors { right: parent.right; rightMargin: 54 }
        y: 20
        visible: header.look.isMuted && !sharing.isAny
        name: "notifications_off"
        size: 16
        color: Theme.textSecondaryColor
    }
}
