import QtQuick
import Kolta.Ui

// The user's own emoji status, to be changed by a click.
Pressable {
    id: button

    property alias status: icon.status
    property alias size: icon.size
    property real emptySize: 16             // of the sign while there is no status

    function openPicker() {
        const anchor = mapToItem(null, 0, 0, width, height)
        if (Window.height - anchor.bottom - 28 < 200)
            Navigator.showPopup("EmojiStatusSheet")
        else
            Navigator.showPopup("EmojiStatusPopover", { anchor: anchor })
    }

    implicitWidth: icon.isShown ? icon.size + 6 : emptySize + 6
    implicitHeight: implicitWidth
    radius: 6
    cursorShape: Qt.PointingHandCursor
    Accessible.role: Accessible.Button
    Accessible.name: Texts.emojiStatus
    onClicked: openPicker()

    EmojiStatusIcon {
        id: icon
        objectName: "ownEmojiStatus"
        anchors.centerIn: parent
        color: Theme.foregroundColor
    }
    Icon {
        anchors.centerIn: parent
        visible: !icon.isShown
        name: "add_reaction"
        size: button.emptySize
        color: Theme.textSecondaryColor
    }
}
