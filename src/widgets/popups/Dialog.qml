import QtQuick
import Kolta.Ui

// A panel in the middle of the window: a title, the content, and the answers in a row.
Popup {
    id: dialog

    property string title
    property color titleColor: Theme.foregroundColor
    property real titleSize: 18
    property color color: Theme.surfaceColor
    property real maximumWidth: 400
    property real radius: 16
    property real padding: 24
    default property alias content: column.data
    property alias actions: actionRow.data
    signal accepted()                       // Enter, where no part of the content wants it

    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
    Keys.onReturnPressed: event => { if (!event.isAutoRepeat) accepted() }     // it may be held on "Cancel"
    Keys.onEnterPressed: event => { if (!event.isAutoRepeat) accepted() }

    RoundedBox {
        id: panel
        anchors.centerIn: parent
        anchors.verticalCenterOffset: Math.max(0, Math.ceil(32 - (dialog.height - height) / 2))    // below the window's buttons
        width: Math.min(dialog.maximumWidth, dialog.width - 32)
        height: Math.min(view.contentHeight + 2 * dialog.padding + answers, dialog.height - 40)
        opacity: dialog.shown
        scale: 0.94 + 0.06 * dialog.shown
        radius: dialog.radius
        color: dialog.color
        shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.2)
        shadowOffset: 10
        shadowBlur: 40

        readonly property real answers: actionRow.implicitHeight > 0 ? actionRow.implicitHeight + 16 : 0

        PointerShield {
            anchors.fill: parent
        }
        Flickable {
            id: view
            anchors { fill: parent; margins: dialog.padding; bottomMargin: dialog.padding + panel.answers }
            contentHeight: whole.implicitHeight
            interactive: contentHeight > height
            boundsBehavior: Flickable.StopAtBounds
            clip: interactive

            Column {
                id: whole
                width: view.width
                spacing: 16

                RichText {                  // some titles begin with an emoji
                    width: parent.width
                    visible: text !== ""
                    text: dialog.title
                    color: dialog.titleColor
                    font { pixelSize: dialog.titleSize; weight: 600 }
                    Accessible.role: Accessible.Heading
                    Accessible.name: text
                }
                Column {
                    id: column
                    width: parent.width
                    spacing: 12
                }
            }
        }
        Grid {                              // side by side, or below each other when that is too wide
            id: actionRow

            readonly property real sideBySide: {
                let sum = -spacing
                for (let i = 0; i < children.length; ++i)
                    sum += children[i].width + spacing
                return sum
            }

            anchors { right: parent.right; bottom: parent.bottom; margins: dialog.padding; bottomMargin: dialog.padding - 4 }
            columns: sideBySide > panel.width - 2 * dialog.padding ? 1 : Math.max(1, children.length)
            horizontalItemAlignment: Grid.AlignRight
            spacing: 8
        }
    }
}
