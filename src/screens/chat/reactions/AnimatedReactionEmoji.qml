import QtQuick
import Kolta.Ui
import Kolta.Screens

// An emoji at a message. It moves once when somebody has just reacted with it; without an animation it is a picture.
Item {
    id: view

    required property string emoji
    required property real messageId
    property bool plays: false              // these two: for a moment after the reaction
    property bool bursts: false
    property Item burst: null

    function play() {
        if (!plays || !ReactionMotion.takePlay(messageId, emoji))
            return
        picture.playback = LottiePicture.Still          // it may have played before
        picture.playback = LottiePicture.Once
    }
    function tryBurst() {                   // where the emoji stands is known once it was laid out
        if (!bursts || !visible || !ReactionMotion.takeBurst(messageId, emoji))
            return
        const layer = Window.window ? Window.window.effectLayer : null
        const file = ReactionMotion.effectOf(emoji)
        if (!layer || file === "")
            return
        if (burst)
            burst.destroy()
        burst = effect.createObject(layer, { source: file, target: view, width: 7 * width, height: 7 * width })
    }
    Component.onCompleted: {
        play()
        Qt.callLater(tryBurst)
    }
    Component.onDestruction: if (burst) burst.destroy()
    onPlaysChanged: play()
    onBurstsChanged: Qt.callLater(tryBurst)

    AppleEmoji {
        anchors.centerIn: parent
        width: 0.82 * view.width
        height: width
        visible: !picture.isShown
        emoji: view.emoji
    }
    LottiePicture {
        id: picture
        anchors.fill: parent
        source: ReactionMotion.changes >= 0 ? ReactionMotion.animationOf(view.emoji) : ""
    }
    Component {
        id: effect
        BurstEffect {}
    }
}
