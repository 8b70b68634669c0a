import QtQuick
import Kolta.Ui

// A sheet from a notebook with every player's moves, which slides down over the board.
RoundedBox {
    id: panel

    required property var table
    readonly property var scene: table.scene
    readonly property color ink: Notebook.ink(Theme.dark)
    property real away: table.movesOpen ? 0 : 1.08
    property Item focusBefore

    objectName: "eruditMovesPanel"
    y: -away * height
    visible: away < 1.08
    enabled: table.movesOpen
    bottomLeftRadius: 14
    bottomRightRadius: 14
    color: Notebook.paper(Theme.dark)
    shadowColor: Qt.alpha("black", 0.35)
    shadowOffset: 4
    shadowBlur: 14
    activeFocusOnTab: true
    onEnabledChanged: {
        if (enabled) {
            focusBefore = Window.activeFocusItem
            forceActiveFocus()
        } else if (focusBefore !== null && !table.movesOpen) {
            focusBefore.forceActiveFocus()
        }
    }
    Keys.onUpPressed: list.scrollBy(-30)
    Keys.onDownPressed: list.scrollBy(30)

    Behavior on away { NumberAnimation { duration: Motion.ms(650); easing.type: Easing.OutQuint } }

    PointerShield { anchors.fill: parent }
    Loader {
        anchors.fill: parent
        active: panel.visible
        sourceComponent: MovesPaperPainter {
            isDark: Theme.dark
            columns: panel.scene.playerCount
        }
    }
    Writing {
        y: 14
        height: 24
        text: panel.scene.lettersLeft
        color: panel.ink
        font.pixelSize: 18
    }
    Flickable {
        id: list

        function scrollBy(way) { contentY = Math.max(0, Math.min(contentY + way, contentHeight - height)) }

        anchors { fill: parent; topMargin: 42 }
        contentHeight: columns.height + 24
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Row {
            id: columns

            Repeater {
                model: panel.scene.playerCount

                Column {
                    id: column

                    required property int index
                    readonly property var lines: panel.table.moves[index] ?? []

                    objectName: "eruditMoves" + index
                    width: list.width / panel.scene.playerCount

                    Writing {
                        height: 16
                        text: panel.scene.columnTitle(column.index)
                        color: Qt.alpha(Notebook.pen(column.index), 0.45)
                        font.pixelSize: 13
                    }
                    Repeater {
                        model: column.lines.length

                        Writing {
                            required property int index

                            text: column.lines[index] ?? ""
                            color: Notebook.pen(column.index)
                        }
                    }
                    Writing {
                        visible: column.index === panel.scene.turnIndex
                        text: Texts.eruditLogThinking
                        color: Qt.alpha(panel.ink, 0.45)
                    }
                }
            }
        }
    }

    component Writing: Label {
        width: parent.width
        height: 30                          // from one line of the paper to the next
        leftPadding: 4
        rightPadding: 4
        font { pixelSize: 16; italic: true; weight: 600; letterSpacing: 0.3 }
        fontSizeMode: Text.HorizontalFit
        minimumPixelSize: 9
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
    }
}
