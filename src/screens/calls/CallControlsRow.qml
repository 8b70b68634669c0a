import QtQuick

// The buttons of a call side by side, each in an equal share of the width.
Row {
    property real maxWidth
    readonly property real share: Math.floor(width / Math.max(1, visibleChildren.length))

    anchors.horizontalCenter: parent.horizontalCenter
    width: Math.min(maxWidth, parent.width - 32)
}
