import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with a message whose bubble is held: it leaves the conversation, which blurs, and stands between
// emoji to react with and the rest.
Popup {
    id: menu

    required property var items             // messageMenuItems
    required property MessageReaders readers
    required property Item bubble
    required property bool isMine
    property rect start                     // the pressed bubble
    property rect home                      // where it goes back to
    property bool hasAllEmoji: false
    property bool canReact: true
    property real arrival: 0                // 0 to 1, and a little beyond on the way
    property real exit: 0
    readonly property liftedPlaces places: MessagePlaces.lifted(Qt.size(width, height), home, isMine,
                                                                Qt.size(card.width, rows.height), items)
    signal reacted(string emoji, rect place)
    signal picked(string emoji)             // from all
    signal chosen(var item)

    function between(from, to, share) {
        const mix = (a, b) => a + (b - a) * share
        return Qt.rect(mix(from.x, to.x), mix(from.y, to.y), mix(from.width, to.width), mix(from.height, to.height))
    }
    function measure() { return bubble.mapToItem(menu, 0, 0, bubble.width, bubble.height) }

    style: Motion.liftedMenuStyle
    enabled: true                           // nothing below is pressed until the bubble is back
    onOpened: {
        start = measure()
        home = MessagePlaces.unpressed(start, bubble.scale, isMine)
        bubble.isLifted = true
        arriving.start()
    }
    onClosed: {
        if (bubble !== null)                // the conversation may have moved
            home = measure()
        leaving.start()
    }
    onGone: if (bubble !== null) bubble.isLifted = false
    Component.onDestruction: if (bubble !== null) bubble.isLifted = false
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    NumberAnimation {
        id: arriving
        target: menu
        property: "arrival"
        to: 1
        duration: Motion.ms(700)
        easing: Motion.spring
    }
    NumberAnimation {
        id: leaving
        target: menu
        property: "exit"
        to: 1
        duration: Motion.ms(380)
        easing.type: Easing.OutQuint
    }
    LiteBlur {
        anchors.fill: parent
        opacity: menu.shown
        backdrop: menu.Window.window ? menu.Window.window.pageLayer : null
        sigma: 15

        Rectangle {
            anchors.fill: parent
            color: Qt.alpha("black", Theme.lite ? 0.6 : 0.3)
        }
    }
    Item {
        anchors.fill: parent
        enabled: menu.isOpen
        visible: !menu.hasAllEmoji

        BubblePicture {
            readonly property rect place: menu.between(menu.between(menu.start, menu.places.bubble, menu.arrival), menu.home, menu.exit)

            objectName: "liftedBubble"
            x: place.x
            y: place.y
            width: place.width
            height: place.height
            opacity: menu.bubble === null ? menu.shown : 1      // it has no place to go back to
            bubble: menu.bubble
        }
        Item {
            anchors.fill: parent
            opacity: menu.shown

            QuickReactionPanel {
                objectName: "liftedReactions"
                visible: menu.canReact
                anchors.horizontalCenter: parent.horizontalCenter
                y: menu.places.reactions
                onReacted: (emoji, place) => menu.reacted(emoji, place)
                onMoreWanted: menu.hasAllEmoji = true
            }
            RoundedBox {
                id: card
                objectName: "liftedMenu"
                x: menu.places.menu.x
                y: menu.places.menu.y
                width: Math.max(menu.items.length > 0 && menu.items[0].name === "readers" ? 220 : 180, Math.min(rows.widest, 280))
                height: menu.places.menu.height
                opacity: Math.min(1, 4 * menu.arrival)
                scale: Math.max(0.01, menu.arrival)
                transformOrigin: menu.isMine ? Item.TopRight : Item.TopLeft
                radius: 12
                color: Theme.cardColor
                shadowColor: Qt.alpha("black", 0.3)
                shadowOffset: 4
                shadowBlur: 20

                PointerShield {
                    anchors.fill: parent
                }
                RoundedClip {
                    anchors.fill: parent
                    radius: card.radius

                    Flickable {             // only where the window is too low for it
                        id: list
                        anchors.fill: parent
                        contentHeight: rows.height
                        interactive: contentHeight > height
                        boundsBehavior: Flickable.StopAtBounds

                        Column {
                            id: rows

                            readonly property real widest: {
                                let widest = 0
                                for (let i = 0; i < children.length; ++i)
                                    widest = Math.max(widest, children[i].implicitWidth)
                                return widest
                            }
                            width: parent.width

                            Repeater {
                                model: menu.items

                                MessageMenuRow {
                                    objectName: modelData.name + "Item"
                                    width: rows.width
                                    height: 44
                                    radius: 0
                                    item: modelData
                                    text: modelData.label || menu.readers.title
                                    iconColor: modelData.label ? textColor : Theme.accentColor
                                    iconSize: 20
                                    space: 16
                                    gap: 12
                                    textSize: 15
                                    onActiveFocusChanged: {
                                        if (activeFocus)
                                            list.contentY = Math.max(y + height - list.height, Math.min(list.contentY, y))
                                    }
                                    onClicked: {
                                        menu.close()
                                        menu.chosen(modelData)
                                    }

                                    Divider {
                                        width: parent.width
                                        visible: index > 0
                                        color: Qt.alpha(Theme.textSecondaryColor, 0.2)
                                    }
                                }
                            }
                        }
                    }
                }
            }
        }
    }
    PointerShield {                         // between the emoji is not outside
        anchors.fill: allEmoji
        visible: menu.hasAllEmoji
    }
    Loader {
        id: allEmoji
        anchors { fill: parent; leftMargin: 16; rightMargin: 16; topMargin: 12; bottomMargin: 16 }
        active: menu.hasAllEmoji
        enabled: menu.isOpen
        opacity: menu.shown
        sourceComponent: EmojiPicker {
            objectName: "liftedEmoji"
            columns: 10
            onPicked: emoji => menu.picked(emoji)
        }
        onLoaded: item.forceActiveFocus()
    }
}
