import QtQuick
import Kolta.Ui

// A column in the middle that scrolls. The arrow keys go from one control to the next, and the one that has the keyboard
// comes into view.
Flickable {
    id: view

    property real maximumWidth: 640         // with the padding
    property real sidePadding: 16
    property real barMargin: 0              // below the scroll bar
    property alias spacing: column.spacing
    property alias topPadding: column.topPadding
    property alias bottomPadding: column.bottomPadding
    default property alias content: column.data

    function showFocused() {
        const item = Window.activeFocusItem
        let ancestor = item
        while (ancestor && ancestor !== column)
            ancestor = ancestor.parent
        if (!ancestor || !KeyboardFocus.isShown)
            return
        const top = item.mapToItem(contentItem, 0, 0).y
        const wanted = Math.max(top + item.height + 32 - height, Math.min(contentY, top - 32))
        contentY = Math.max(0, Math.min(wanted, contentHeight - height))
    }

    contentHeight: column.height
    flickableDirection: Flickable.VerticalFlick
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)
    Window.onActiveFocusItemChanged: showFocused()

    Column {
        id: column
        x: Math.round((view.width - width) / 2)
        width: Math.min(view.maximumWidth, view.width) - 2 * view.sidePadding
    }
    ScrollBar {
        target: view
        anchors.bottomMargin: view.barMargin
    }
}
