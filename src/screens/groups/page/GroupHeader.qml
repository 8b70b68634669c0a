import QtQuick
import Kolta.Ui
import Kolta.Screens

// A group's picture, name and size; or the fields in which an administrator changes them.
Column {
    id: header

    required property GroupInfo info
    readonly property groupLook look: info.look
    signal editingBegan()
    signal editingEnded()

    function save() { info.save(name.text, description.text) }

    Connections {
        target: header.info
        function onEditingChanged() {
            if (!header.info.isEditing) {
                name.focus = description.focus = false
                return header.editingEnded()
            }
            name.setText(header.look.name)
            description.setText(header.look.description)
        }
        function onEnlargingWanted() { FullScreenImage.show(header.look.avatarUrl, header) }
        function onEditingWanted(ofDescription) {
            (ofDescription ? description : name).forceActiveFocus()
            header.editingBegan()
        }
    }
    Pressable {
        objectName: "groupPicture"
        anchors.horizontalCenter: parent.horizontalCenter
        width: 112
        height: 112
        radius: 56
        enabled: header.look.isAdmin || header.look.avatarUrl !== ""
        acceptedButtons: Qt.LeftButton | Qt.RightButton
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        Accessible.role: Accessible.Button
        Accessible.name: Texts.groupPicture
        onClicked: header.info.clickPicture()
        canBeHeld: true
        onHeld: header.info.replacePicture()
        onRightClicked: header.info.replacePicture()

        AvatarCircle {
            z: -1
            size: 112
            radius: 56
            url: header.look.avatarUrl
            icon: "group"
            iconSize: 44
        }
        Rectangle {
            objectName: "cameraBadge"
            anchors { right: parent.right; bottom: parent.bottom }
            width: 34
            height: 34
            visible: header.info.isEditing || header.look.isAdmin && header.look.avatarUrl === ""
            radius: 17
            color: Theme.accentColor
            border { width: 3; color: Theme.scaffoldBackgroundColor }

            Icon {
                anchors.centerIn: parent
                name: "photo_camera"
                size: 15
                color: Theme.onAccentColor
            }
        }
    }
    Column {
        width: parent.width
        topPadding: 12
        spacing: 4
        visible: !header.info.isEditing

        CentredText {
            objectName: "groupName"
            width: parent.width
            shownText: header.look.name
            Accessible.role: Accessible.Heading
            font { pixelSize: 22; weight: 700 }
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter

            Label {
                objectName: "groupSize"
                text: header.look.membersText + (online.visible ? ", " : "")
                color: Theme.textSecondaryColor
                font.pixelSize: 15
            }
            Label {
                id: online
                objectName: "groupOnline"
                visible: header.look.onlineCount > 0
                text: Texts.groupOnline.arg(header.look.onlineCount)
                color: Theme.accentTextColor
                font.pixelSize: 15
            }
        }
    }
    Column {
        width: parent.width
        topPadding: 16
        spacing: 8
        visible: header.info.isEditing

        GroupTextField {
            id: name
            objectName: "groupNameField"
            width: parent.width
            hint: Texts.groupName
            font { pixelSize: 22; weight: 700 }
            input.readOnly: header.info.isSaving        // what is typed now would be lost
            onAccepted: header.save()
        }
        GroupTextField {
            id: description
            objectName: "groupDescriptionField"
            width: parent.width
            maximumLines: 3
            hint: Texts.addGroupDescription
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            input.readOnly: header.info.isSaving
        }
    }
}
