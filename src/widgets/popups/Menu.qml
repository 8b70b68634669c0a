import QtQuick
import Kolta.Ui

// A menu of MenuItems beside the point where it was asked for, always whole within the window.
Popup {
    id: menu

    default property alias items: column.data
    property point origin
    readonly property real margin: 8
    property alias radius: panel.radius
    property alias color: panel.color
    property alias borderColor: panel.borderColor
    property alias shadowColor: panel.shadowColor

    function openAt(item, x, y) {
        origin = item.mapToItem(null, x, y)
        open()
    }

    isBeside: true
    onOpened: column.forceActiveFocus()     // and not the item that was chosen the last time
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    RoundedBox {
        id: panel

        readonly property bool opensUpwards: menu.origin.y + height > menu.height - menu.margin
                                             && menu.origin.y - height > menu.margin

        x: Math.max(menu.margin, Math.min(menu.origin.x, menu.width - width - menu.margin))
        y: Math.max(menu.margin, opensUpwards ? menu.origin.y - height
                                              : Math.min(menu.origin.y, menu.height - height - menu.margin))
        width: Math.min(Math.max(180, column.widest), menu.width - 2 * menu.margin)
        height: Math.min(column.implicitHeight + 12, menu.height - 2 * menu.margin)
        opacity: menu.shown
        scale: 0.9 + 0.1 * menu.shown
        transformOrigin: opensUpwards ? Item.BottomLeft : Item.TopLeft
        radius: 14
        color: Theme.menuColor
        borderColor: Theme.selectedColor
        borderWidth: 1
        shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.18)
        shadowOffset: 6
        shadowBlur: 24

        PointerShield {                     // the rim does not count as outside
            anchors.fill: parent
        }
        Flickable {
            anchors { fill: parent; topMargin: 6; bottomMargin: 6 }
            contentHeight: column.implicitHeight
            interactive: contentHeight > height
            boundsBehavior: Flickable.StopAtBounds
            clip: interactive

            Column {
                id: column

                readonly property Item menu: menu
                readonly property real widest: {
                    let widest = 0
                    for (let i = 0; i < children.length; ++i)
                        widest = Math.max(widest, children[i].visible ? children[i].implicitWidth : 0)
                    return widest
                }

                width: panel.width
            }
        }
    }
}
