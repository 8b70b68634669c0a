import QtQuick
import Kolta.Ui
import Kolta.Screens

AccountPage {
    id: page

    spacing: 16

    RoundBadge {
        icon: "check"
    }
    Label {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: Texts.passwordChanged
        font { pixelSize: 22; weight: 600 }
        wrapMode: Text.Wrap
    }
    Label {
        width: parent.width
        bottomPadding: 8
        horizontalAlignment: Text.AlignHCenter
        text: Texts.passwordChangedHint
        color: Theme.textSecondaryColor
        font.pixelSize: 15
        lineHeight: 1.2
        wrapMode: Text.Wrap
    }
    FrostedPanel {
        width: parent.width
        backdrop: page.backdrop

        SubmitButton {
            focus: true
            text: Texts.logIn
            onClicked: Navigator.popToFirst()
        }
    }
}
