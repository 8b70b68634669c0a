import QtQuick
import Kolta.Ui
import Kolta.Screens

// Whose settings these are, and who made the program.
Item {
    implicitHeight: 72

    OwnAccount {
        id: me
    }
    AvatarCircle {
        id: avatar
        x: 8
        anchors.verticalCenter: parent.verticalCenter
        size: 56
        radius: 28
        url: me.avatarUrl
        name: me.name
    }
    Column {
        id: lines
        anchors { left: avatar.right; leftMargin: 12; right: credit.left; rightMargin: 4; verticalCenter: parent.verticalCenter }
        spacing: 2

        Item {
            width: parent.width
            height: name.height

            RichText {
                id: name
                objectName: "settingsName"
                maximumWidth: lines.width - status.width - 4
                text: me.name
                color: Theme.foregroundColor
                font { pixelSize: 17; weight: 600 }
                maximumLineCount: 1
            }
            EmojiStatusButton {
                id: status
                objectName: "settingsStatusButton"
                x: name.width + 4
                anchors.verticalCenter: parent.verticalCenter
                status: me.emojiStatus
                size: 22
                emptySize: 20
            }
        }
        Label {
            width: parent.width
            visible: text !== ""
            text: me.email
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
        ZidLabel {
            visible: me.zid !== ""
            prefix: "ZID: "
            zid: me.zid
            size: 14
        }
    }
    Pressable {
        id: credit
        objectName: "makerCredit"
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        width: words.width + 16
        height: 40
        radius: 10
        cursorShape: Qt.PointingHandCursor
        Accessible.role: Accessible.Link
        Accessible.name: WebPages.makerCredit
        onClicked: WebPages.openMaker()

        Label {
            id: words
            anchors.centerIn: parent
            width: Math.min(implicitWidth, 80)
            text: WebPages.makerCredit.replace(/ (\S+)$/, "\n$1")
            color: Theme.textSecondaryColor
            font.pixelSize: 11
            horizontalAlignment: Text.AlignRight
        }
    }
}
