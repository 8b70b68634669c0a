import QtQuick
import Kolta.Ui
import Kolta.Screens

// The signed-in user's own account, to be seen and changed.
Page {
    id: screen

    component Caption: ProfileSectionTitle {
        width: parent.width
        topPadding: 24
        bottomPadding: 8
    }

    objectName: "profileScreen"
    closesOnEscape: true
    Component.onCompleted: account.fetchStorage()

    OwnAccount {
        id: account
    }
    ProfileEditing {
        id: changes
    }
    ConfirmDialog {
        id: lastQuestion
        objectName: "deleteAccountDialog"
        title: Texts.deleteAccount
        titleColor: Theme.dangerColor
        message: Texts.deleteAccountWarning
        confirmText: Texts.delete
        isDanger: true
        onOpened: actions[0].forceActiveFocus()     // one Enter too many deletes nothing
        onAccepted: changes.deleteAccount()
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
    ScrollColumn {
        objectName: "profileList"
        anchors { left: parent.left; right: parent.right; top: titleBar.bottom; bottom: parent.bottom }
        focus: true
        bottomPadding: 24

        Item {
            width: parent.width
            height: 52

            ProfileRoundIconButton {
                id: back
                objectName: "backButton"
                anchors.verticalCenter: parent.verticalCenter
                icon: "arrow_back"
                label: Texts.back
                onClicked: Navigator.pop()
            }
            Label {
                anchors { left: back.right; leftMargin: 12; right: parent.right; verticalCenter: parent.verticalCenter }
                text: Texts.myProfile
                font { pixelSize: 17; weight: 600 }
            }
        }
        OwnProfileHeader {
            width: parent.width
            me: account
            editing: changes
        }
        ProfileActionRow {
            width: parent.width

            ProfileActionTile {
                objectName: "avatarTile"
                icon: "photo_camera"
                label: Texts.ownPhotoTile
                onClicked: changes.pickAvatar()
            }
            ProfileActionTile {
                objectName: "shareTile"
                icon: "ios_share"
                label: Texts.ownShareTile
                onClicked: account.shareLink()
            }
            ProfileActionTile {
                objectName: "linkTile"
                icon: "link"
                label: Texts.ownLinkTile
                onClicked: account.copyLink()
            }
        }
        Caption {
            text: Texts.ownInfoTitle
        }
        OwnInfoCard {
            width: parent.width
            me: account
            editing: changes
        }
        Caption {
            text: Texts.storage
            font.capitalization: Font.AllUppercase
        }
        OwnStorageCard {
            width: parent.width
            storage: account.storage
        }
        Caption {
            text: Texts.ownPhotos
            font.weight: 600
        }
        ProfilePhotosSection {
            width: parent.width
        }
        Caption {
            text: Texts.storiesHiddenFrom
            font.weight: 600
        }
        StoriesHiddenFromSection {
            width: parent.width
        }
        Item {
            width: parent.width
            height: 24
        }
        ProfileCard {
            width: parent.width

            ProfileDangerRow {
                objectName: "deleteAccount"
                icon: "delete_forever"
                label: Texts.deleteAccount
                onClicked: lastQuestion.open()
            }
        }
    }
}
