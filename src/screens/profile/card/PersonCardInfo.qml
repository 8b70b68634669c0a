import QtQuick
import Kolta.Ui
import Kolta.Screens

// What is known of a person, row by row.
Column {
    id: info

    required property PersonCard card
    readonly property cardLook look: card.look

    function copy(text, toast) {
        Clipboard.setText(text)
        AppToast.show(toast)
    }

    spacing: 8

    ProfileSectionTitle {
        text: Texts.personInfo
    }
    ProfileCard {
        width: parent.width

        ProfileInfoTile {
            objectName: "usernameRow"
            visible: value !== ""
            icon: "alternate_email"
            value: info.look.username
            label: Texts.personUsername

            ProfileTrailingIcon {
                objectName: "copyUsername"
                icon: "content_copy"
                label: Texts.copyPersonUsername
                onClicked: info.copy(info.look.username, Texts.personValueCopied)
            }
        }
        ProfileInfoTile {
            objectName: "zidRow"
            visible: info.look.zid !== ""
            iconItem: ProfileZidBadge { rankColor: number.rankColor }
            valueItem: ZidLabel {
                id: number
                zid: info.look.zid
                size: 16
            }
            label: info.look.zidLabel

            ProfileTrailingIcon {
                objectName: "copyZid"
                icon: "content_copy"
                label: Texts.copyPublicNumber
                onClicked: info.copy(info.look.zid, Texts.zidCopied)
            }
        }
        ProfileInfoTile {
            id: phone
            objectName: "phoneRow"
            isPressable: info.look.phone !== ""
            icon: "phone"
            value: isPressable ? info.look.phone : Texts.personPhoneHidden
            valueColor: isPressable ? Theme.foregroundColor : Theme.textSecondaryColor
            label: isPressable ? Texts.personPhoneToCall : Texts.personPhone
            onClicked: if (isPressable) Navigator.showPopup("PhoneCallMenu", { card: info.card, below: phone })

            ProfileChevron { visible: phone.isPressable }
        }
        ProfileInfoTile {
            objectName: "birthdayRow"
            visible: value !== ""
            icon: "cake"
            value: info.look.birthday
            label: Texts.personBirthday
        }
        ProfileInfoTile {
            objectName: "memberSinceRow"
            visible: value !== ""
            icon: "schedule"
            value: info.look.memberSince
            label: Texts.personMemberSince
        }
    }
}
