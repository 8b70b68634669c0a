import QtQuick
import Kolta.Ui

// What moves over the whole window for a moment. Nothing here takes the pointer.
Item {
    id: layer

    Connections {
        target: ReactionFlight
        function onBegun(emoji, from, to) { flight.createObject(layer, { emoji: emoji, from: from, to: to }) }
    }
    Loader {                                // the effect of a premium sticker
        readonly property rect place: StickerEffects.address === "" ? Qt.rect(0, 0, 0, 0) : StickerEffects.placeIn(Qt.size(layer.width, layer.height))

        x: place.x
        y: place.y
        width: place.width
        height: place.height
        active: StickerEffects.address !== ""
        sourceComponent: LottiePicture {
            objectName: "stickerEffect"
            url: StickerEffects.address
            patience: 20000
            isAskedFor: true
            playback: LottiePicture.Once
            onShownChanged: {
                if (isBroken)
                    StickerEffects.stop()
                else if (isShown)
                    StickerEffects.noteBegin()
            }
            onMissed: reason => console.info("[StickerEffect] load error " + url + ": " + reason)
            onFinished: StickerEffects.stop()
        }
    }
    Component {
        id: flight
        FlyingEmoji {}
    }
}
