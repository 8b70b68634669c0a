import QtQuick
import Kolta.Ui
import Kolta.Screens

// All about one group. It closes with { search: true } when its chat is to be searched, and with { messageId } when that
// message is to be shown there.
GroupPage {
    id: screen

    property var record                     // the group's
    readonly property groupLook look: info.look
    property bool isOver: false

    function addMembers() { Navigator.push("AddMembersScreen", { record: info.current() }) }
    function openRequests() { Navigator.push("JoinRequestsScreen", { groupId: info.chatId, groupName: look.name }) }

    function end() {                        // who writes to somebody by now goes on with it
        if (isCovered && info.isLeftForChat()) {
            isOver = true
        } else {
            Navigator.uncovering()
            Navigator.closeAll()
        }
    }

    objectName: "groupInfoScreen"
    Keys.onPressed: event => event.accepted = !info.isEditing && view.scrollBy(event.key)

    component Caption: ProfileSectionTitle {
        topPadding: 16
        bottomPadding: 8
    }
    GroupInfo {
        id: info
        record: screen.record
        onEnded: Qt.callLater(screen.end)
    }
    GroupQuestion {
        id: question
    }
    Item {
        id: bar
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, screen.maximumWidth) - 32
        height: 52

        ProfileRoundIconButton {
            id: back
            objectName: "backButton"
            anchors.verticalCenter: parent.verticalCenter
            icon: "arrow_back"
            label: Texts.back
            onClicked: screen.close()
        }
        Button {
            objectName: info.isEditing ? "saveGroup" : "editGroup"
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            width: contentWidth + 36
            height: 44
            visible: screen.look.isAdmin
            radius: 22
            text: info.isEditing ? Texts.save : Texts.edit
            textColor: Theme.accentTextColor
            isBusy: info.isSaving
            onClicked: info.isEditing ? header.save() : info.startEditing()
        }
    }
    ScrollColumn {
        id: view

        // The way past thousands of members. Answers whether the key was one of these.
        function scrollBy(key) {
            const pages = { [Qt.Key_PageUp]: -0.9, [Qt.Key_PageDown]: 0.9, [Qt.Key_Home]: -Infinity, [Qt.Key_End]: Infinity }[key]
            if (pages === undefined)
                return false
            contentY = Math.round(Math.max(0, Math.min(contentY + pages * height, contentHeight - height)))
            if (!isFinite(pages))
                (pages < 0 ? back : leave).forceActiveFocus()
            return true
        }

        objectName: "groupScroll"
        anchors { fill: parent; topMargin: bar.height }
        maximumWidth: screen.maximumWidth
        topPadding: 4
        bottomPadding: 24
        pixelAligned: true

        GroupHeader {
            id: header
            width: parent.width
            info: info
            onEditingBegan: view.contentY = 0
            onEditingEnded: screen.forceActiveFocus()
        }
        GroupTiles {
            width: parent.width
            topPadding: 16
            info: info
            onSearchWanted: screen.close({ search: true })
            onAddingWanted: screen.addMembers()
            onRequestsWanted: screen.openRequests()
        }
        Caption {
            text: Texts.groupInfoCaption
        }
        GroupInfoCard {
            width: parent.width
            info: info
        }
        Caption {
            text: Texts.groupGamesCaption
        }
        ProfileCard {
            width: parent.width

            ProfileNavRow {
                objectName: "groupGames"
                icon: "sailing"
                iconColor: Theme.accentColor
                title: Texts.groupSeaBattle
                onClicked: GameEntries.showGamesSheet(info.chatId)
            }
        }
        Caption {
            objectName: "membersCaption"
            text: Texts.members.toUpperCase() + " · " + screen.look.memberCount
        }
        GroupMembersCard {
            width: parent.width
            record: screen.record
            requestCount: screen.look.decidesRequests ? screen.look.requestCount : 0
            sightTop: view.contentY - y
            sightHeight: view.height
            question: question
            onAddingWanted: screen.addMembers()
            onRequestsWanted: screen.openRequests()
        }
        SharedSection {
            width: parent.width
            topPadding: 16
            chatId: info.chatId
            onMessageWanted: messageId => screen.close({ messageId: messageId })
        }
        Item {
            width: 1
            height: 16
        }
        ProfileCard {
            width: parent.width

            ProfileDangerRow {
                id: leave
                objectName: "leaveGroup"
                icon: "logout"
                label: Texts.leaveGroup
                onClicked: question.ask(Texts.leaveGroupQuestion, label, () => info.leave())
            }
            ProfileDangerRow {
                objectName: "deleteGroup"
                visible: screen.look.isAdmin
                icon: "delete_outline"
                label: Texts.deleteGroup
                onClicked: question.ask(Texts.deleteGroupQuestion, label, () => info.deleteGroup())
            }
        }
    }
}
