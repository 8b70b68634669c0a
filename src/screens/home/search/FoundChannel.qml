import QtQuick
import Kolta.Ui
import Kolta.Screens

FoundItem {
    id: row

    property real buttonSize: 36
    signal toggled()

    avatarSize: 44
    avatarIcon: "campaign"
    avatarColor: Theme.channelColor
    avatarIconColor: "white"

    Label {
        width: parent.width
        text: row.found.title
        font { pixelSize: 15; weight: 500 }
    }
    Label {
        width: parent.width
        visible: text !== ""
        text: row.found.subtitle
        color: Theme.textSecondaryColor
        font.pixelSize: 12
    }
    trailing: SubscribeButton {
        objectName: "subscribe" + row.found.subject
        size: row.buttonSize
        isSubscribed: row.found.isSubscribed
        onClicked: row.toggled()
    }
}
