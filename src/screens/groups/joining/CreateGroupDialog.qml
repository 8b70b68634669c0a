import QtQuick
import Kolta.Ui
import Kolta.Screens

// Makes a group from a name and, if wanted, a picture. Its members are added on its page.
Dialog {
    id: dialog

    function toggleEmoji() {
        panel.active = !panel.active
        if (panel.active)
            panel.item.forceActiveFocus()
        else
            name.forceActiveFocus()
    }

    objectName: "createGroupDialog"
    maximumWidth: Math.min(360, width - 48)
    onOpened: name.forceActiveFocus()
    onClosed: group.abandon()
    onAccepted: group.create(name.text)

    NewGroup {
        id: group
        onCreated: dialog.close()
    }
    Pressable {
        objectName: "newGroupPicture"
        anchors.horizontalCenter: parent.horizontalCenter
        width: 80
        height: 80
        visible: !panel.active || dialog.height >= 560      // else the emoji need its place
        radius: 40
        acceptedButtons: Qt.LeftButton | Qt.RightButton
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: Texts.groupPicture
        onClicked: group.choosePicture()
        canBeHeld: true
        onHeld: group.pastePicture()
        onRightClicked: group.pastePicture()
        Keys.onPressed: event => { if (event.matches(StandardKey.Paste)) group.pastePicture() }

        AvatarCircle {
            z: -1
            size: 80
            radius: 40
            icon: "photo_camera"
            iconSize: 32

            CachedImage {
                anchors.fill: parent
                url: group.picturePath
                kind: "file"
                roundness: 1
                sourceSize: Qt.size(80, 80)
            }
        }
    }
    Item {
        width: parent.width
        height: 44

        GroupTextField {
            id: name
            objectName: "newGroupName"
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            sideRoom: 36
            hint: Texts.groupName
            font.pixelSize: 18
            onAccepted: dialog.accepted()
        }
        IconButton {
            objectName: "newGroupEmoji"
            anchors { right: parent.right; bottom: parent.bottom; bottomMargin: 1 }
            width: 32
            height: 32
            icon: panel.active ? "keyboard" : "sentiment_satisfied_alt"
            iconSize: 22
            color: Theme.textSecondaryColor
            label: panel.active ? Texts.groupKeyboard : Texts.emojiPanel
            onClicked: dialog.toggleEmoji()
        }
    }
    Loader {
        id: panel
        width: parent.width
        height: 250
        active: false
        visible: active
        Keys.onReturnPressed: {}            // it has picked an emoji, and makes no group
        Keys.onEnterPressed: {}
        sourceComponent: EmojiPicker {
            objectName: "newGroupEmojis"
            columns: 10
            emojiSize: Math.min(28, Math.floor(width / 10) - 2)
            hasEraser: true
            color: dialog.color
            onPicked: emoji => name.input.emojis.insertAtCaret(emoji)
            onErasureWanted: name.input.emojis.eraseAtCaret()
        }
    }
    Item {
        width: parent.width
        height: 44

        TextButton {
            objectName: "cancelNewGroup"
            anchors.bottom: parent.bottom
            text: Texts.cancel
            onClicked: dialog.close()
        }
        TextButton {
            objectName: "createGroup"
            anchors { right: parent.right; bottom: parent.bottom }
            enabled: name.text.trim() !== "" && !isBusy
            isBusy: group.isCreating
            text: Texts.next
            textColor: Theme.accentTextColor
            font.weight: 600
            onClicked: dialog.accepted()
        }
    }
}
