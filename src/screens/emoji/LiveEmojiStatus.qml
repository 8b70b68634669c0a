import QtQuick
import Kolta.Ui
import Kolta.Screens

// The emoji status that somebody has now, behind their name. It takes no room while they have none.
Item {
    id: place

    required property var person            // an EmojiWearer
    property alias size: icon.size
    property alias color: icon.color
    property bool opensPack: false

    implicitWidth: icon.isShown ? 4 + icon.implicitWidth : 0
    implicitHeight: icon.implicitHeight

    EmojiStatusIcon {
        id: icon
        objectName: "emojiStatus"
        x: 4
        status: {
            EmojiStatuses.changes           // asks again after each
            return EmojiStatuses.statusOf(place.person)
        }
    }
    Loader {
        anchors { fill: icon; margins: -2 }
        active: place.opensPack && icon.isShown && icon.packId > 0
        sourceComponent: Pressable {
            objectName: "emojiStatusButton"
            radius: 4
            cursorShape: Qt.PointingHandCursor
            Accessible.role: Accessible.Button
            Accessible.name: Texts.emojiPack
            onClicked: Navigator.showPopup("EmojiPackSheet", { packId: icon.packId })
        }
    }
}
