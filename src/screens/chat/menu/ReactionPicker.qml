import QtQuick
import Kolta.Ui
import Kolta.Screens

// All emoji to react to a message with, at the pointer.
Popup {
    id: popup

    required property point pointer
    signal picked(string emoji)

    style: Motion.pointerMenuStyle

    FloatingCard {
        readonly property point place: MessagePlaces.emojiPicker(Qt.size(popup.width, popup.height), Qt.size(width, height), popup.pointer)

        objectName: "reactionPicker"
        x: place.x
        y: place.y
        width: 350
        height: 380
        opacity: popup.shown

        EmojiPicker {
            anchors.fill: parent
            focus: true
            color: "transparent"
            onPicked: emoji => {
                popup.close()
                popup.picked(emoji)
            }
        }
    }
}
