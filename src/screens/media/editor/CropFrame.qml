import QtQuick
import Kolta.Screens

// What is kept of the photo, and a veil over the rest.
Item {
    id: overlay

    required property PhotoCrop crop
    property bool isRound: false
    readonly property rect frame: crop.frame
    readonly property real beyond: width + height       // as far as the veil must reach

    clip: true

    Rectangle {
        x: overlay.frame.x - overlay.beyond + (overlay.isRound ? 0.25 : 0)      // on a pixel's middle its halves would overlap
        y: overlay.frame.y - overlay.beyond
        width: overlay.frame.width + 2 * overlay.beyond
        height: overlay.frame.height + 2 * overlay.beyond
        radius: overlay.isRound ? width / 2 : 0
        color: "transparent"
        border { width: overlay.beyond; color: Qt.alpha(EditorTheme.background, 0.65) }
    }
    Rectangle {
        id: edge
        x: overlay.frame.x
        y: overlay.frame.y
        width: overlay.frame.width
        height: overlay.frame.height
        radius: overlay.isRound ? width / 2 : 0
        color: "transparent"
        border { width: 1; color: Qt.alpha(EditorTheme.content, 0.9) }

        Repeater {
            model: overlay.isRound ? 0 : 4

            Rectangle {                         // thirds
                readonly property bool isUpright: index < 2
                readonly property real share: (index % 2 + 1) / 3

                x: isUpright ? edge.width * share : 1
                y: isUpright ? 1 : edge.height * share
                width: isUpright ? 1 : edge.width - 2
                height: isUpright ? edge.height - 2 : 1
                color: Qt.alpha(EditorTheme.content, 0.3)
            }
        }
    }
    Repeater {
        model: 4

        Item {                                  // corners to take hold of
            readonly property bool isRight: index % 2 === 1
            readonly property bool isLow: index > 1

            x: overlay.frame.x + (isRight ? overlay.frame.width - width + 2 : -2)
            y: overlay.frame.y + (isLow ? overlay.frame.height - height + 2 : -2)
            width: 20
            height: 20

            Rectangle {
                y: parent.isLow ? parent.height - height : 0
                width: parent.width
                height: 3
                color: EditorTheme.content
            }
            Rectangle {
                x: parent.isRight ? parent.width - width : 0
                width: 3
                height: parent.height
                color: EditorTheme.content
            }
        }
    }
}
