import QtQuick
import Kolta.Ui
import Kolta.Screens

// What there is to know of a channel, and the ways to tell others of it. openChannelProfile() opens it.
Page {
    id: page

    required property shownChannel channel
    readonly property bool hasZid: channel.zid !== ""

    function copy(text, toast) {
        Clipboard.setText(text)
        AppToast.show(toast)
    }

    objectName: "channelProfile"
    closesOnEscape: true

    ChannelSharing {
        id: sharing
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
    }
    ScrollColumn {
        anchors { fill: parent; topMargin: titleBar.height }
        focus: true
        topPadding: 6
        bottomPadding: 24

        ProfileRoundIconButton {
            objectName: "backButton"
            icon: "arrow_back"
            label: Texts.back
            onClicked: Navigator.pop()
        }
        Item {
            width: parent.width
            height: 10 + 112 + 12

            ChannelAvatar {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 10
                size: 112
                iconSize: 44
                url: page.channel.avatarUrl
            }
        }
        CentredText {
            objectName: "channelName"
            width: parent.width
            shownText: page.channel.name
            Accessible.role: Accessible.Heading
            font { pixelSize: 22; weight: 700 }
        }
        Label {
            width: parent.width
            topPadding: 4
            bottomPadding: 18
            text: Texts.newsChannel
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            horizontalAlignment: Text.AlignHCenter
        }
        ProfileActionRow {
            width: parent.width

            ProfileActionTile {
                objectName: "shareChannelTile"
                icon: "send"
                label: Texts.shareChannel
                onClicked: sharing.shareInApp(page.channel.shareText)
            }
            ProfileActionTile {         // this desktop has no sheet of programs: the clipboard reaches them all
                objectName: "sendChannelTile"
                icon: "ios_share"
                label: Texts.sendChannel
                onClicked: page.copy(page.channel.shareText, page.hasZid ? Texts.channelLinkCopied : Texts.personValueCopied)
            }
        }
        ProfileSectionTitle {
            topPadding: 18
            bottomPadding: 8
            text: Texts.channelInfo
        }
        ProfileCard {
            width: parent.width

            ProfileInfoTile {
                objectName: "channelDescription"
                visible: value !== ""
                icon: "info_outline"
                value: page.channel.description
                label: Texts.channelDescription
            }
            ProfileInfoTile {
                visible: page.hasZid
                iconItem: ProfileZidBadge { rankColor: number.rankColor }
                valueItem: ZidLabel {
                    id: number
                    zid: page.channel.zid
                    size: 16
                }
                label: Texts.channelZid

                ProfileTrailingIcon {
                    objectName: "copyChannelZid"
                    icon: "content_copy"
                    label: Texts.copyPublicNumber
                    onClicked: page.copy(page.channel.zid, Texts.channelZidCopied)
                }
            }
            ProfileInfoTile {
                objectName: "channelLink"
                icon: page.hasZid ? "link" : "link_off"
                value: page.hasZid ? page.channel.link : Texts.channelHasNoZid
                label: Texts.channelLink

                ProfileTrailingIcon {
                    objectName: "copyChannelLink"
                    visible: page.hasZid
                    icon: "content_copy"
                    label: Texts.copyChannelLink
                    onClicked: page.copy(page.channel.link, Texts.channelLinkCopied)
                }
            }
        }
    }
}
