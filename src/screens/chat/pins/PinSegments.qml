import QtQuick
import Kolta.Ui

// Which of several pinned messages is shown: up to four strokes, of which the last one stands for all that follow.
Column {
    id: segments

    property int count
    property int index
    readonly property int shown: Math.max(1, Math.min(count, 4))

    width: 3
    spacing: 2

    Repeater {
        model: segments.shown

        Rectangle {
            width: 3
            height: (segments.height - 2 * (segments.shown - 1)) / segments.shown
            radius: 1.5
            color: Qt.alpha(Theme.accentColor, index === Math.min(segments.index, segments.shown - 1) ? 1 : 77 / 255)
        }
    }
}
