import QtQuick
import Kolta.Screens

// The place for the reactions to a message; there is little to it while it has none.
Item {
    id: place

    required property MessageRowItem row
    property bool isWanted: true
    property int origin: Item.TopLeft       // the corner out of which they grow
    readonly property Item reactions: loader.item

    implicitWidth: reactions ? reactions.implicitWidth : 0
    implicitHeight: reactions ? reactions.implicitHeight : 0

    Loader {
        id: loader
        active: place.isWanted && place.row.hasReactions
        sourceComponent: ReactionRow {
            row: place.row
            origin: place.origin
            maximumWidth: place.width
        }
    }
}
