import QtQuick
import Kolta.Ui
import Kolta.Screens

// Several pictures and videos before they are sent: they fill the window.
ZoomPopup {
    id: dialog

    required property SendPreview preview
    readonly property real columnWidth: Math.min(width, 728)        // in a wide window a few pictures would fill all of it

    fillsWindow: true
    closesOnPressOutside: false
    onClosed: preview.cancel()              // unless it has its answer
    Component.onDestruction: preview.release()
    Keys.onReturnPressed: event => { if (!event.isAutoRepeat) preview.send() }
    Keys.onEnterPressed: event => { if (!event.isAutoRepeat) preview.send() }

    Connections {
        target: dialog.preview
        function onOver() { dialog.close() }
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
    }
    SendOnMediaIconButton {
        id: closeButton
        objectName: "closePreviewButton"
        x: 12
        y: 40
        icon: "close"
        label: Texts.cancel
        onClicked: dialog.close()
    }
    SendOnMediaPill {
        objectName: "selectedPill"
        anchors { right: parent.right; rightMargin: 12; verticalCenter: closeButton.verticalCenter }
        text: Texts.selectedLabel.arg(dialog.preview.files.count)
    }
    Flickable {
        id: view
        anchors { left: parent.left; right: parent.right; top: closeButton.bottom; topMargin: 12; bottom: below.top }
        contentHeight: Math.max(height, tiles.height + 8)
        interactive: contentHeight > height
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Item {
            id: tiles

            readonly property int count: dialog.preview.files.count
            readonly property real side: (width - 8) / 3
            readonly property real step: side + 4
            readonly property int lastRow: Math.floor((count - 1) / 3)
            readonly property int inLastRow: count - 3 * lastRow

            width: dialog.columnWidth
            height: (lastRow + 1) * step - 4
            x: (view.width - width) / 2
            y: Math.max(0, (view.height - height) / 2)

            Repeater {
                id: repeater

                // Enter would send what is left if the keyboard's place went with the tile.
                function remove(index) {
                    const hadKeyboard = itemAt(index).removeButton.activeFocus
                    dialog.preview.files.remove(index)
                    if (hadKeyboard && count > 0)
                        itemAt(Math.min(index, count - 1)).removeButton.forceActiveFocus()
                }

                model: dialog.preview.files
                SendMediaTile {
                    readonly property int row: Math.floor(index / 3)
                    readonly property real indent: row === tiles.lastRow ? (3 - tiles.inLastRow) * tiles.step / 2 : 0

                    x: indent + index % 3 * tiles.step
                    y: row * tiles.step
                    width: tiles.side
                    height: tiles.side
                    isNear: y + height > view.contentY - view.height && y < view.contentY + 2 * view.height
                    removeButton.onActiveFocusChanged: {
                        if (removeButton.activeFocus)
                            view.contentY = Math.max(tiles.y + y + height - view.height, Math.min(view.contentY, tiles.y + y))
                    }
                    onRemoved: repeater.remove(index)
                }
            }
        }
        ScrollBar { target: view }
    }
    Rectangle {
        id: below
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: switches.height + caption.height + 32
        color: Qt.alpha("black", 0.6)

        Row {
            id: switches
            anchors.horizontalCenter: parent.horizontalCenter
            y: 10
            spacing: 24

            component LabelledSwitch: Row {
                id: pair

                property alias text: label.text
                property alias checked: control.checked
                property alias switchName: control.objectName
                signal toggled()

                spacing: 8
                Label {
                    id: label
                    anchors.verticalCenter: parent.verticalCenter
                    color: Qt.alpha("white", pair.enabled ? 0.7 : 0.3)
                    font.pixelSize: 14
                    MouseArea {
                        anchors.fill: parent
                        onClicked: pair.toggled()
                    }
                }
                Switch {
                    id: control
                    Accessible.name: label.text
                    onToggled: pair.toggled()
                }
            }
            LabelledSwitch {
                switchName: "groupSwitch"
                enabled: dialog.preview.isCompressing
                text: Texts.groupMedia
                checked: dialog.preview.isGrouping
                onToggled: dialog.preview.isGrouping = !dialog.preview.isGrouping
            }
            LabelledSwitch {
                switchName: "compressSwitch"
                visible: !dialog.preview.goesAsFiles
                text: Texts.compress
                checked: dialog.preview.isCompressing
                onToggled: dialog.preview.isCompressing = !dialog.preview.isCompressing
            }
        }
        CaptionComposer {
            id: caption
            anchors { horizontalCenter: parent.horizontalCenter; top: switches.bottom; topMargin: 10 }
            width: dialog.columnWidth - 24
            focus: true
            preview: dialog.preview
        }
    }
}
