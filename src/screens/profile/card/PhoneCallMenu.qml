import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with a person's phone number.
Menu {
    id: menu

    required property PersonCard card       // null once it has closed
    required property Item below

    component Way: MenuItem {
        implicitHeight: 48
        iconSize: 18
        gap: 10
    }

    objectName: "phoneCallMenu"
    radius: 12
    Component.onCompleted: origin = below.mapToItem(null, below.width / 2, below.height)
    onCardChanged: if (card === null) close()

    Way {
        objectName: "callInProgramItem"
        icon: "call"
        iconColor: Theme.accentColor
        text: Texts.callInProgram
        onClicked: menu.card.call("audio")
    }
    Way {
        objectName: "callMobileItem"
        icon: "phone_forwarded"
        text: Texts.callMobileNumber
        onClicked: LinkOpener.openPage(menu.card.look.phoneAddress)
    }
    Way {
        objectName: "copyPhoneItem"
        icon: "content_copy"
        text: Texts.copyPhoneNumber
        onClicked: {
            Clipboard.setText(menu.card.look.phone)
            AppToast.show(Texts.personValueCopied)
        }
    }
}
