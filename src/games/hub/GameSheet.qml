import QtQuick
import Kolta.Ui

// The panel in the middle of the window that every sheet of the games has. Its children stand below each other. A list
// among them takes its height from `room`; what is too high all the same scrolls as a whole.
Popup {
    id: sheet

    property alias color: panel.color
    readonly property real room: Math.min(640, height - 48) - 12
    default property alias content: column.data

    dimColor: Qt.alpha("black", 0.5)
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    RoundedBox {
        id: panel
        objectName: "gameSheetPanel"
        anchors.horizontalCenter: parent.horizontalCenter
        y: Math.round((sheet.height - height) / 2)
        width: Math.min(440, sheet.width - 48)
        height: Math.min(column.implicitHeight, sheet.room) + 12
        opacity: sheet.shown
        scale: 0.94 + 0.06 * sheet.shown
        radius: 20
        color: Theme.dark ? Theme.surfaceColor : Theme.scaffoldBackgroundColor
        shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.2)
        shadowOffset: 10
        shadowBlur: 40

        PointerShield {
            anchors.fill: parent
        }
        Flickable {
            id: view
            anchors { fill: parent; bottomMargin: 12 }
            contentHeight: column.implicitHeight
            interactive: contentHeight > height + 0.5
            boundsBehavior: Flickable.StopAtBounds
            clip: interactive

            Column {
                id: column

                readonly property Item menu: sheet      // for MenuItems

                width: view.width
            }
        }
    }
}
