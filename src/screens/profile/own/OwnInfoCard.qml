import QtQuick
import Kolta.Ui
import Kolta.Screens

// What the service knows of the user. A click on a row changes it, where it can be.
ProfileCard {
    id: card

    required property OwnAccount me
    required property ProfileEditing editing
    readonly property bool hasPhone: me.phone !== ""
    readonly property bool hasBirthDate: me.birthDate !== ""

    function copy(text, notice) {
        Clipboard.setText(text)
        AppToast.show(notice)
    }

    OwnNameTile {
        me: card.me
        editing: card.editing
    }
    ProfileInfoTile {
        objectName: "usernameRow"
        visible: card.me.username !== ""
        icon: "alternate_email"
        value: "@" + card.me.username
        label: Texts.ownUsername

        ProfileTrailingIcon {
            objectName: "copyUsername"
            icon: "content_copy"
            label: Texts.copyOwnUsername
            onClicked: card.copy("@" + card.me.username, Texts.ownUsernameCopied)
        }
    }
    ProfileInfoTile {
        objectName: "zidRow"
        visible: card.me.zid !== ""
        iconItem: ProfileZidBadge { rankColor: zid.rankColor }
        valueItem: ZidLabel {
            id: zid
            zid: card.me.zid
            size: 16
        }
        label: card.me.zidCaption

        ProfileTrailingIcon {
            objectName: "copyZid"
            icon: "content_copy"
            label: Texts.copyOwnZid
            onClicked: card.copy(card.me.zid, Texts.zidCopied)
        }
    }
    ProfileInfoTile {
        objectName: "phoneRow"
        icon: "phone"
        value: card.hasPhone ? PhoneFlow.shown(card.me.phone) : Texts.notBound
        valueColor: card.hasPhone ? Theme.foregroundColor : Theme.accentTextColor
        label: card.hasPhone ? Texts.phone : Texts.ownPhoneMissing
        isPressable: true
        onClicked: card.hasPhone ? PhoneFlow.startChange(card.me.phone, card) : Navigator.showPopup("PhoneNumberDialog")

        ProfileChevron {}
    }
    SettingRow {
        objectName: "phoneHiddenRow"
        width: card.width
        enabled: card.hasPhone
        opacity: enabled ? 1 : 0.45
        title: Texts.hideOwnPhone
        titleSize: 15
        subtitle: !card.hasPhone ? Texts.bindPhoneFirst : checked ? Texts.ownPhoneIsHidden : Texts.ownPhoneIsSeen
        checked: card.me.isPhoneHidden
        onClicked: AccountSwitches.flipPhoneHidden()
    }
    ProfileInfoTile {
        objectName: "birthDateRow"
        icon: "cake"
        value: card.hasBirthDate ? card.me.shownBirthDate : Texts.birthDateNotSet
        valueColor: card.hasBirthDate ? Theme.foregroundColor : Theme.textSecondaryColor
        label: card.hasBirthDate ? Texts.ownBirthDate : Texts.ownBirthDateMissing
        isPressable: true
        onClicked: calendar.open()

        ProfileChevron {}
    }
    ProfileInfoTile {
        objectName: "emailRow"
        icon: "mail_outline"
        value: card.me.email
        label: Texts.ownEmail.arg(Texts.email)
        isPressable: true
        onClicked: emailChange.begin()

        ProfileChevron {}
    }
    ProfileInfoTile {
        objectName: "linkRow"
        icon: "link"
        value: card.me.link
        label: Texts.link

        ProfileTrailingIcon {
            icon: "ios_share"
            label: Texts.ownShareTile
            onClicked: card.me.shareLink()
        }
        ProfileTrailingIcon {
            icon: "content_copy"
            label: Texts.copyOwnLink
            onClicked: card.me.copyLink()
        }
    }
    PopupLoader {
        id: calendar
        sourceComponent: DatePickerDialog {
            earliest: "1920-01-01"
            Component.onCompleted: date = card.hasBirthDate ? card.me.birthDate : "2000-01-01"
            onPicked: date => card.editing.saveBirthDate(date)
        }
    }
    EmailChangeDialogs {
        id: emailChange
        editing: card.editing
    }
}
