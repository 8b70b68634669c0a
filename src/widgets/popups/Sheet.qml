import QtQuick
import Kolta.Ui

// A panel that rises from the bottom edge.
Popup {
    id: sheet

    property real maximumWidth: 560
    property real padding: 16
    property real bottomPadding: padding    // none below what scrolls by itself
    property real radius: 24
    default property alias content: column.data

    style: Motion.sheetStyle
    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)

    RoundedBox {
        id: panel
        anchors.horizontalCenter: parent.horizontalCenter
        y: sheet.height - height * sheet.shown + pull.distance
        width: Math.min(sheet.maximumWidth, sheet.width)
        height: Math.min(column.implicitHeight + sheet.padding + sheet.bottomPadding + 12, sheet.height - 48)
        radius: sheet.radius
        bottomLeftRadius: 0
        bottomRightRadius: 0
        color: Theme.sheetBackgroundColor

        PointerShield {
            anchors.fill: parent
        }
        SheetPull {
            id: pull
            sheet: sheet
            panel: panel
            enabled: sheet.isOpen && !view.interactive
        }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 8
            width: 36
            height: 4
            radius: 2
            color: Theme.dividerColor
        }
        Flickable {
            id: view
            anchors { fill: parent; margins: sheet.padding; topMargin: sheet.padding + 12; bottomMargin: 0 }
            contentHeight: column.implicitHeight + sheet.bottomPadding
            interactive: contentHeight > height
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
