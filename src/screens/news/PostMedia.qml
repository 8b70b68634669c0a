import QtQuick
import Kolta.Ui
import Kolta.Screens

// The pictures and films at the top of a post: one in its own shape, several in rows of two.
RoundedClip {
    id: block

    required property var media             // postMediums
    property bool takesKeyboard: false
    readonly property bool isSingle: media.length === 1
    property real ratio: 0                  // of a single one; it follows when the true one is learnt
    signal held()

    objectName: "postMedia"
    height: isSingle && ratio > 0 ? Math.round(width / ratio) : cells.height
    corners: Qt.vector4d(18, 18, 0, 0)
    Behavior on ratio {
        enabled: block.ratio > 0
        NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutCubic }
    }

    Item {
        id: cells

        readonly property real rowHeight: Math.round(width / 2)

        width: parent.width
        height: Math.ceil(block.media.length / 2) * (rowHeight + 2) - 2

        Repeater {
            model: block.media.length

            AspectStableImage {
                id: cell

                required property int index
                readonly property postMedium medium: block.media[index]
                readonly property bool isAlone: index % 2 === 0 && index === block.media.length - 1
                readonly property real shape: Math.max(0.25, ratio)        // a strip would be taller than any window

                x: index % 2 * (cells.width - width)
                y: Math.floor(index / 2) * (cells.rowHeight + 2)
                width: isAlone ? cells.width : (cells.width - 2) / 2
                height: block.isSingle ? Math.round(width / shape) : cells.rowHeight
                url: medium.still
                knownRatio: block.isSingle ? medium.ratio : 1
                placeholder: Rectangle { color: Theme.scaffoldBackgroundColor }
                Component.onCompleted: if (block.isSingle) block.ratio = Qt.binding(() => shape)

                Icon {
                    anchors.centerIn: parent
                    visible: cell.medium.isVideo
                    name: "play_circle_filled"
                    size: 48
                    color: "white"
                    style: Text.Outline
                    styleColor: Qt.alpha("black", 0.2)
                }
                Pressable {
                    objectName: "postMedium" + cell.index
                    anchors.fill: parent
                    hasFocusRing: false
                    activeFocusOnTab: block.takesKeyboard || activeFocus
                    cursorShape: Qt.PointingHandCursor
                    Accessible.role: Accessible.Button
                    Accessible.name: cell.medium.isVideo ? Texts.video : Texts.personPhoto
                    canBeHeld: true
                    onHeld: block.held()
                    onClicked: {
                        if (cell.medium.isVideo)
                            Navigator.showPopup("FilmViewer", { film: cell.medium.whole })
                        else
                            Navigator.showPopup("PictureViewer", { pictures: [cell.medium.whole] })
                    }
                }
            }
        }
    }
}
