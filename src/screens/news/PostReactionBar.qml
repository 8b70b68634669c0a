import QtQuick
import Kolta.Ui
import Kolta.Screens

// Emoji to react with, above or below a post.
Popup {
    id: bar

    required property rect bubbleArea
    signal reacted(string emoji)
    signal moreWanted()

    objectName: "postReactionBar"
    isBeside: true
    Keys.onLeftPressed: KeyboardFocus.step(false)
    Keys.onRightPressed: KeyboardFocus.step(true)

    QuickReactionPanel {
        anchors.horizontalCenter: parent.horizontalCenter
        y: PostPlaces.barTop(Qt.size(bar.width, bar.height), bar.bubbleArea)
        onReacted: emoji => {
            bar.close()
            bar.reacted(emoji)
        }
        onMoreWanted: {
            bar.close()
            bar.moreWanted()
        }
    }
}
