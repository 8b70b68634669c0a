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

    RichText {
        width: parent.width
        text: row.found.title
        color: Theme.foregroundColor
        font { pixelSize: 15; weight: 500 }
        maximumLineCount: 1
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
