import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who is signed in. What it is given stands in the middle, over the name's place, as long as the name keeps its room.
Item {
    id: header

    required property Home home
    default property alias middle: middle.data
    readonly property alias middleHasRoom: middle.hasRoom
    property alias standIn: standIn.data    // a small thing after the name, for when the middle can't serve
    property bool hasStandIn: false
    readonly property var me: home.me
    readonly property bool isCompact: home.sidebar.isCollapsed

    // To keep the name readable the buttons move together, and where that won't do, into a line of their own.
    readonly property real spare: width - line.x - 4 - avatar.width - standIn.width - (me.isHiddenFromSearch ? hidden.width : 0)
    readonly property bool hasSecondLine: !isCompact && me.isKnown && spare - (home.canLock ? 84 : 56) < 76
    readonly property bool isTight: !hasSecondLine && spare - (home.canLock ? 128 : 80) < name.implicitWidth + status.width + 18

    implicitHeight: hasSecondLine ? 88 : me.isKnown || isCompact ? 56 : 40

    Icon {
        anchors.centerIn: parent
        visible: header.isCompact
        name: "chat_bubble_outline"
        color: Theme.textSecondaryColor
    }
    Item {
        id: line
        x: 14
        width: parent.width - x - 4
        height: 56
        visible: !header.isCompact && header.me.isKnown

        AvatarCircle {
            id: avatar
            anchors.verticalCenter: parent.verticalCenter
            size: 36
            radius: 18
            url: header.me.avatarUrl
            name: header.me.name

            Pressable {
                objectName: "ownAvatar"
                anchors.fill: parent
                visible: header.me.avatarUrl !== ""
                radius: avatar.radius
                cursorShape: Qt.PointingHandCursor
                Accessible.role: Accessible.Button
                Accessible.name: Texts.photo
                onClicked: FullScreenImage.show(header.me.avatarUrl, header)
            }
        }
        Item {
            id: room
            anchors { left: avatar.right; right: header.hasSecondLine ? parent.right : buttons.left; verticalCenter: parent.verticalCenter }
        }
        Pressable {
            id: owner
            objectName: "ownName"
            anchors { left: room.left; right: header.hasStandIn ? standIn.left : room.right; verticalCenter: parent.verticalCenter }
            height: 44
            radius: 8
            hasVeil: false
            cursorShape: header.me.handle === "" ? Qt.ArrowCursor : Qt.PointingHandCursor
            Accessible.role: Accessible.Button
            Accessible.name: header.me.name
            onClicked: {
                const link = header.me.copyLink()
                if (link !== "")
                    AppToast.show(link)
            }
            canBeHeld: true
            onHeld: header.home.toggleHiddenChats()
            Keys.onMenuPressed: held()
            Keys.onReturnPressed: event => {
                event.accepted = (event.modifiers & Qt.ShiftModifier) !== 0
                if (event.accepted && !event.isAutoRepeat)
                    held()
            }

            Column {
                anchors { left: parent.left; right: parent.right; leftMargin: 10; rightMargin: 6; verticalCenter: parent.verticalCenter }
                spacing: 1
                Item {
                    width: parent.width
                    height: name.height

                    RichText {
                        id: name
                        width: Math.min(implicitWidth, parent.width - status.width - 2)
                        text: header.me.name
                        color: Theme.foregroundColor
                        font { pixelSize: 14; weight: 600 }
                        maximumLineCount: 1
                        Accessible.role: Accessible.StaticText
                        Accessible.name: text
                    }
                    EmojiStatusButton {
                        id: status
                        objectName: "ownStatusButton"
                        x: name.width + 2
                        anchors.verticalCenter: parent.verticalCenter
                        status: header.me.emojiStatus
                        size: 18
                    }
                }
                Label {
                    id: handle
                    width: parent.width
                    visible: text !== ""
                    text: header.me.handle
                    color: Theme.textSecondaryColor
                    font.pixelSize: 11
                }
            }
        }
        Item {
            id: middle

            readonly property bool hasRoom: (room.width - width) / 2 >= Math.max(name.implicitWidth, handle.implicitWidth) + 36

            anchors.centerIn: room
            width: childrenRect.width
            height: childrenRect.height
            enabled: hasRoom
            visible: opacity > 0            // what can't be seen would name itself over the name
            opacity: hasRoom ? 1 : 0
            Behavior on opacity { NumberAnimation { duration: Motion.ms(300) } }
        }
        Item {
            id: standIn
            anchors { right: room.right; verticalCenter: parent.verticalCenter }
            width: childrenRect.width
            height: childrenRect.height
            visible: header.hasStandIn
        }
        Row {
            id: buttons
            anchors { right: parent.right; verticalCenter: parent.verticalCenter; verticalCenterOffset: header.hasSecondLine ? 38 : 0 }
            height: header.hasSecondLine ? 40 : 48

            Item {
                id: hidden

                readonly property bool isHovered: pointer.hovered

                anchors.verticalCenter: parent.verticalCenter
                width: 28
                height: 28
                visible: header.me.isHiddenFromSearch

                Icon {
                    anchors.centerIn: parent
                    name: "visibility_off"
                    size: 16
                    color: Theme.textSecondaryColor
                }
                HoverHandler {
                    id: pointer
                }
                Tip {
                    text: Texts.hiddenFromSearch
                }
            }
            IconButton {
                objectName: "channelsButton"
                anchors.verticalCenter: parent.verticalCenter
                width: header.isTight ? 28 : 40
                height: parent.height
                icon: "campaign"
                iconSize: 21
                label: Texts.foundChannels
                color: Theme.textSecondaryColor
                onClicked: Navigator.showPopup("ChannelsBrowserDialog")
            }
            IconButton {
                objectName: "gamesButton"
                anchors.verticalCenter: parent.verticalCenter
                width: header.isTight ? 28 : 40
                height: parent.height
                label: Texts.games
                onClicked: GameEntries.showGamesHub()

                HubJoystickIcon { anchors.centerIn: parent }
            }
            IconButton {
                objectName: "lockButton"
                anchors.verticalCenter: parent.verticalCenter
                width: header.isTight ? 28 : height
                height: parent.height
                visible: header.home.canLock
                icon: "lock_open"
                iconSize: 20
                label: Texts.lockProgram
                color: Theme.textSecondaryColor
                onClicked: header.home.lock()
            }
        }
    }
}
