import QtQuick
import Kolta.Ui

// What moves over the whole window for a moment. Nothing here takes the pointer.
Item {
    id: layer

    Connections {
        target: ReactionFlight
        function onBegun(emoji, from, to) { flight.createObject(layer, { emoji: emoji, from: from, to: to }) }
    }
    Component {
        id: flight
        FlyingEmoji {}
    }
}
