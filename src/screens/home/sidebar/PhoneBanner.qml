import QtQuick
import Kolta.Ui

// Asks for a phone number while the account has none.
Pressable {
    id: banner

    objectName: "phoneBanner"
    implicitHeight: 44
    radius: 12
    Accessible.role: Accessible.Button
    Accessible.name: Texts.bindYourPhone
    onClicked: Navigator.showPopup("PhoneNumberDialog")

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: banner.radius
        color: Qt.alpha(Theme.warningColor, 0.14)
    }
    Icon {
        id: sign
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        name: "phone"
        size: 18
        color: Theme.warningColor
    }
    Label {
        x: 40
        anchors.verticalCenter: parent.verticalCenter
        width: arrow.x - x - 4
        text: Texts.bindYourPhone
        font { pixelSize: 13; weight: 500 }
    }
    Icon {
        id: arrow
        anchors { right: parent.right; rightMargin: 8; verticalCenter: parent.verticalCenter }
        name: "chevron_right"
        size: 18
        color: Theme.warningColor
    }
}
