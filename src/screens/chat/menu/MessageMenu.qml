import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with a message, at the pointer: reactions, and under them the rest.
Popup {
    id: menu

    required property var items             // messageMenuItems
    required property point pointer
    required property MessageReaders readers
    readonly property bool hasReaders: items.length > 0 && items[0].name === "readers"
    property bool canReact: true
    signal reacted(string emoji)
    signal moreWanted()                     // emoji than the few here
    signal chosen(var item)

    // The rows of the menu and the emoji above them are one circle for the arrows.
    function enter(index) {
        const beyond = canReact ? emoji.children[0] : rows.itemAt(index < 0 ? rows.count - 1 : 0)
        const next = rows.itemAt(index) ?? beyond
        next.forceActiveFocus()
    }

    style: Motion.pointerMenuStyle
    isBeside: true
    Keys.onUpPressed: rows.itemAt(rows.count - 1).forceActiveFocus()
    Keys.onDownPressed: rows.itemAt(0).forceActiveFocus()

    Item {
        id: cards

        readonly property point place: MessagePlaces.menu(Qt.size(menu.width, menu.height), menu.pointer, rows.count)

        x: place.x
        y: place.y
        width: 280
        height: Math.min(list.y + column.height + 8, menu.height - y - 8)
        opacity: menu.shown

        RoundedBox {
            id: reactions
            visible: menu.canReact
            width: emoji.width + 12
            height: menu.canReact ? 44 : 0
            radius: 8
            color: Theme.cardColor
            shadowColor: Qt.alpha("black", 0.25)
            shadowOffset: 4
            shadowBlur: 16

            PointerShield {                 // beside an emoji is not outside
                anchors.fill: parent
            }
            Row {
                id: emoji
                x: 6
                anchors.verticalCenter: parent.verticalCenter
                Keys.onLeftPressed: KeyboardFocus.step(false)
                Keys.onRightPressed: KeyboardFocus.step(true)

                Repeater {
                    model: ["👍", "❤️", "🔥", "😂", "😮", "😢", "👎"]

                    ReactionButton {
                        objectName: "react" + index
                        emoji: modelData
                        onClicked: {
                            menu.close()
                            menu.reacted(emoji)
                        }
                    }
                }
                MoreReactionsButton {
                    objectName: "moreReactions"
                    onClicked: {
                        menu.close()
                        menu.moreWanted()
                    }
                }
            }
        }
        RoundedBox {
            id: list
            objectName: "messageMenu"
            y: menu.canReact ? reactions.height + 4 : 0
            width: menu.hasReaders ? 280 : Math.max(200, Math.min(column.widest, 280))
            height: cards.height - y
            radius: 8
            color: Theme.cardColor
            shadowColor: Qt.alpha("black", 0.25)
            shadowOffset: 4
            shadowBlur: 16

            PointerShield {
                anchors.fill: parent
            }
            Flickable {                     // only where the window is too low for it
                anchors { fill: parent; topMargin: 4; bottomMargin: 4 }
                contentHeight: column.height
                interactive: contentHeight > height
                boundsBehavior: Flickable.StopAtBounds
                clip: interactive

                Column {
                    id: column
                    width: parent.width
                    readonly property real widest: {
                        let widest = 0
                        for (let i = 0; i < children.length; ++i)
                            widest = Math.max(widest, children[i].implicitWidth)
                        return widest
                    }

                    Repeater {
                        id: rows
                        model: menu.items

                        MessageMenuRow {
                            objectName: modelData.name + "Item"
                            width: column.width
                            item: modelData
                            readers: menu.hasReaders && index === 0 ? menu.readers : null
                            onClicked: {
                                menu.close()
                                menu.chosen(modelData)
                            }
                            Keys.onUpPressed: menu.enter(index - 1)
                            Keys.onDownPressed: menu.enter(index + 1)
                        }
                    }
                }
            }
        }
    }
}
