import QtQuick

// Tiles of equal width beside each other. Without any it takes no place.
Row {
    readonly property int count: visibleChildren.length
    readonly property real share: count > 0 ? (width - spacing * (count - 1)) / count : 0       // of each tile

    spacing: 10
}
