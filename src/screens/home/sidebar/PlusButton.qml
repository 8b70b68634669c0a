import QtQuick
import Kolta.Ui

// Opens what can be begun anew.
Pressable {
    id: button

    objectName: "plusButton"
    implicitWidth: 44
    implicitHeight: 44
    radius: 22
    Accessible.role: Accessible.ButtonMenu
    Accessible.name: Texts.searchPeople
    onClicked: menu.openAt(button, width, -8)

    RoundedBox {
        z: -1
        anchors.fill: parent
        radius: button.radius
        color: Theme.cardColor
        shadowColor: Qt.alpha("black", Theme.dark ? 0.4 : 0.15)
        shadowOffset: 3
        shadowBlur: 12
    }
    Icon {
        anchors.centerIn: parent
        name: "add"
    }
    Menu {
        id: menu
        MenuItem {
            objectName: "searchPeopleItem"
            implicitWidth: 200
            implicitHeight: 48
            icon: "search"
            text: Texts.searchRecipients
            onClicked: Navigator.showPopup("SearchPeopleDialog")
        }
        MenuItem {
            objectName: "createGroupItem"
            implicitHeight: 48
            icon: "group_add"
            text: Texts.createGroup
            onClicked: Navigator.showPopup("CreateGroupDialog")
        }
    }
}
