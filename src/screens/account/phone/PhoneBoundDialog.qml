import QtQuick
import Kolta.Ui
import Kolta.Screens

// The number belongs to the account now; friends may be found by theirs.
Dialog {
    id: dialog

    property string phone

    FriendSearch {
        id: friends
        onFinished: dialog.close()
    }
    PhoneHead {
        icon: "check_circle"
        title: Texts.phoneLinked
        phone: dialog.phone
    }
    Label {
        width: parent.width
        text: Texts.friendsCanFindYou
        color: Theme.textSecondaryColor
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        font.pixelSize: 14
        lineHeight: 1.2
    }
    Button {
        objectName: "findFriends"
        width: parent.width
        text: Texts.findFriends
        color: Theme.accentColor
        textColor: Theme.onAccentColor
        isBusy: friends.isBusy
        onClicked: friends.start()
    }
    TextButton {
        objectName: "findFriendsLater"
        width: parent.width
        enabled: !friends.isBusy
        text: Texts.later
        textColor: Theme.textSecondaryColor
        onClicked: dialog.close()
    }
}
