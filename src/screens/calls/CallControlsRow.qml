import QtQuick
import Kolta.Screens

// The buttons of a call side by side, each in an equal share of the width. Once it has ended they can't be pressed.
Row {
    property real maxWidth
    readonly property real share: Math.floor(width / Math.max(1, visibleChildren.length))

    anchors.horizontalCenter: parent.horizontalCenter
    width: Math.min(maxWidth, parent.width - 32)
    enabled: !CurrentCall.isEnded
}
