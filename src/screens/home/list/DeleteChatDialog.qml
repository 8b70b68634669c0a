import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks whether a chat is to go, and for whom.
Dialog {
    id: dialog

    required property chatInQuestion chat
    readonly property bool hasPartner: chat.partnerId !== 0
    signal chosen(bool forEveryone)
    signal channelLeft()

    component Answer: TextButton {
        width: parent.width
        implicitHeight: 42
        font { pixelSize: 15; weight: 400 }
    }

    objectName: "deleteChatDialog"

    AvatarCircle {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: !dialog.chat.isChannel
        size: 64
        radius: 32
        letterSize: 24
        letterColor: Theme.textSecondaryColor
        color: Theme.scaffoldBackgroundColor
        url: dialog.chat.avatarUrl
        name: dialog.chat.name
    }
    Label {
        width: parent.width
        text: dialog.chat.isChannel ? Texts.deleteChannelQuestion : dialog.hasPartner ? Texts.deleteChatTitle : Texts.deleteThisChatQuestion
        font { pixelSize: 17; weight: 600 }
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    CentredText {
        width: parent.width
        visible: dialog.hasPartner
        shownText: Texts.deleteChatWith.arg(dialog.chat.name)
        color: Theme.textSecondaryColor
        font.pixelSize: 14
    }
    Column {
        width: parent.width
        visible: !dialog.chat.isChannel
        topPadding: 4
        spacing: 6

        Answer {
            objectName: "deleteChatForMe"
            text: dialog.hasPartner ? Texts.deleteChatForMe : Texts.deleteChat
            textColor: Theme.dangerColor
            onClicked: {
                dialog.close()
                dialog.chosen(false)
            }
        }
        Answer {
            objectName: "deleteChatForBoth"
            visible: dialog.hasPartner
            text: Texts.deleteChatForBoth.arg(dialog.chat.name)
            color: Qt.alpha(Theme.dangerColor, 0.1)
            textColor: Theme.dangerColor
            font.weight: 600
            onClicked: {
                dialog.close()
                dialog.chosen(true)
            }
        }
        Answer {
            objectName: "keepChat"
            text: Texts.cancel
            textColor: Theme.textSecondaryColor
            onClicked: dialog.close()
        }
    }
    Row {
        width: parent.width
        visible: dialog.chat.isChannel
        spacing: 8

        TextButton {
            objectName: "keepChannel"
            width: (parent.width - 8) / 2
            text: Texts.cancel
            textColor: Theme.textSecondaryColor
            onClicked: dialog.close()
        }
        TextButton {
            objectName: "leaveChannel"
            width: (parent.width - 8) / 2
            text: Texts.deleteChat
            textColor: Theme.dangerColor
            font.weight: 600
            onClicked: {
                dialog.close()
                dialog.channelLeft()
            }
        }
    }
}
