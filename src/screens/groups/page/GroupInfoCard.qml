import QtQuick
import Kolta.Ui
import Kolta.Screens

// A group's description, public number and link, type and storage.
ProfileCard {
    id: card

    required property GroupInfo info
    readonly property groupLook look: info.look

    function copy(text, notice) {
        Clipboard.setText(text)
        AppToast.show(notice)
    }

    ProfileInfoTile {
        readonly property bool isMissing: card.look.shownDescription === ""

        objectName: "groupDescription"
        visible: !isMissing || card.look.isAdmin
        enabled: card.look.isAdmin
        isPressable: card.look.isAdmin
        icon: "info_outline"
        value: isMissing ? Texts.groupWithoutDescription : card.look.shownDescription
        valueColor: isMissing ? Theme.accentTextColor : Theme.foregroundColor
        label: Texts.groupDescription
        onClicked: card.info.startEditing(true)
    }
    ProfileInfoTile {
        objectName: "groupZid"
        visible: card.look.zid !== ""
        iconItem: ProfileZidBadge { rankColor: zid.rankColor }
        valueItem: ZidLabel {
            id: zid
            zid: card.look.zid
            size: 16
        }
        label: Texts.groupZid

        ProfileTrailingIcon {
            objectName: "copyGroupZid"
            icon: "content_copy"
            label: Texts.groupCopyZid
            onClicked: card.copy(card.look.zid, Texts.zidCopied)
        }
    }
    ProfileInfoTile {
        objectName: "groupLink"
        visible: card.look.zid !== ""
        icon: "link"
        value: card.look.link
        label: Texts.groupLink

        ProfileTrailingIcon {
            objectName: "copyGroupLink"
            icon: "content_copy"
            label: Texts.groupCopyLink
            onClicked: card.copy(card.look.link, Texts.groupLinkCopied)
        }
    }
    ProfileInfoTile {
        objectName: "groupType"
        isPressable: true
        icon: card.look.isPublic ? "public" : "lock_outline"
        value: card.look.isPublic ? Texts.groupIsOpen : Texts.groupIsPrivate
        label: card.look.isPublic ? Texts.groupIsOpenLabel : Texts.groupIsPrivateLabel
        onClicked: Navigator.showPopup("GroupTypesDialog")

        ProfileTrailingIcon {
            objectName: "changeGroupType"
            visible: card.look.isAdmin
            icon: "swap_horiz"
            label: Texts.groupChangeType
            pressMeaning: card.look.isPublic
            onClicked: card.info.toggleVisibility()
        }
    }
    GroupStorageRow {
        width: parent.width
        visible: card.look.hasStorage
        storage: card.info.storage
    }
}
