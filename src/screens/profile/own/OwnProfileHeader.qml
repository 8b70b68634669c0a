import QtQuick
import Kolta.Ui
import Kolta.Screens

// The user's picture, which a click changes, and their names.
Column {
    id: header

    required property OwnAccount me
    required property ProfileEditing editing

    topPadding: 4
    bottomPadding: 20
    spacing: 2

    Pressable {
        id: avatar

        function remove() {
            if (header.me.avatarUrl !== "")
                header.editing.deleteAvatar()
        }

        objectName: "profileAvatar"
        anchors.horizontalCenter: parent.horizontalCenter
        width: 112
        height: 112
        radius: 56
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Button
        Accessible.name: Texts.changeOwnAvatar
        Keys.onDeletePressed: remove()
        onClicked: header.editing.pickAvatar()
        canBeHeld: true
        onHeld: remove()

        AvatarCircle {
            z: -1
            size: avatar.width
            radius: avatar.radius
            letterSize: 40
            url: header.me.avatarUrl
            name: header.me.name
        }
        Rectangle {
            anchors.fill: parent
            visible: header.editing.isBusy
            radius: avatar.radius
            color: Qt.alpha("black", 0.45)

            HoneycombLoader {
                anchors.centerIn: parent
            }
        }
        Rectangle {
            anchors { right: parent.right; bottom: parent.bottom }
            width: 34
            height: 34
            radius: 17
            color: Theme.accentColor
            border { width: 2; color: Theme.scaffoldBackgroundColor }

            Icon {
                anchors.centerIn: parent
                name: "photo_camera"
                size: 18
                color: Theme.onAccentColor
            }
        }
    }
    Item {
        width: parent.width
        height: name.height + 10

        RichText {
            id: name
            objectName: "profileName"
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
            maximumWidth: header.width
            maximumLineCount: 1
            text: header.me.name
            color: Theme.foregroundColor
            font { pixelSize: 22; weight: 700 }
        }
    }
    Label {
        width: parent.width
        visible: header.me.username !== ""
        text: "@" + header.me.username
        color: Theme.textSecondaryColor
        font.pixelSize: 15
        horizontalAlignment: Text.AlignHCenter
    }
}
