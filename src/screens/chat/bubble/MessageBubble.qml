import QtQuick
import Kolta.Ui
import Kolta.Screens

// A message on its author's side of the conversation.
Item {
    id: bubble

    required property MessageRowItem row
    property messageLook look: row.look
    property bool isRevealed: false         // what the text's spoilers hide

    readonly property real lead: look.isMine ? 0 : look.hasAvatar ? 52 : 6
    readonly property real tail: look.isMine ? 6 : 0
    readonly property real padding: look.layout.isJumbo ? 0 : 14
    readonly property real limit: Math.min(width - lead - tail - 44, look.layout.maximumWidth(Window.width)) - 2 * padding
    readonly property real contentWidth: Math.max(padding > 0 ? 80 - 2 * padding : 0, Math.min(limit, column.widest))

    property bool hasBeenSelecting: false
    property real shift: look.isSelecting && !look.isMine ? 34 : 0      // for the circles

    implicitHeight: place.height + 6
    onLookChanged: if (look.isSelecting) hasBeenSelecting = true
    Behavior on shift { NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }

    Loader {
        active: bubble.look.hasAvatar
        x: 11 + bubble.shift
        anchors { bottom: place.bottom; bottomMargin: 4 }
        sourceComponent: AuthorAvatar { sender: bubble.look.sender }
    }
    HoldToDrag {
        id: place
        objectName: "bubble" + bubble.row.recordId
        x: bubble.look.isMine ? bubble.width - bubble.tail - width : bubble.lead + bubble.shift
        y: 3
        width: frame.width
        height: frame.height
        opacity: isDragging ? 0.4 : 1
        onDropped: card.item.Drag.drop()

        RoundedBox {
            id: frame
            width: bubble.contentWidth + 2 * bubble.padding
            height: column.height + (bubble.padding > 0 ? 20 : 0)
            clip: bubble.row.isJustEdited
            radius: 18
            bottomLeftRadius: !bubble.look.isMine && bubble.look.isLastInRun ? 3 : 18
            bottomRightRadius: bubble.look.isMine && bubble.look.isLastInRun ? 3 : 18
            color: bubble.look.layout.isJumbo ? "transparent" : bubble.look.isMine ? Theme.bubbleSentStartColor : Theme.bubbleReceivedColor
            endColor: bubble.look.layout.isJumbo ? "transparent" : bubble.look.isMine ? Theme.bubbleSentEndColor : Theme.bubbleReceivedColor
            Behavior on width { enabled: bubble.row.isJustEdited; NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }
            Behavior on height { enabled: bubble.row.isJustEdited; NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }

            TapHandler {
                acceptedButtons: Qt.RightButton
                enabled: !bubble.look.isSelecting
                onTapped: point => {
                    menu.active = true
                    menu.item.openAt(frame, point.position.x, point.position.y)
                }
            }
            Column {
                id: column

                readonly property real widest: {
                    let widest = 0
                    for (let i = 0; i < children.length; ++i)
                        widest = Math.max(widest, children[i].implicitWidth)
                    return Math.ceil(widest)
                }

                x: bubble.padding
                y: bubble.padding > 0 ? 10 : 0
                width: bubble.contentWidth

                Loader {
                    active: bubble.look.sender.name !== "" && !bubble.look.layout.isJumbo
                    visible: active
                    width: parent.width
                    height: active ? implicitHeight + 4 : 0
                    sourceComponent: SenderLine {
                        sender: bubble.look.sender
                        onClicked: bubble.row.messages.openAuthor(sender.id)
                    }
                }
                Loader {
                    active: bubble.look.isForwarded
                    visible: active
                    width: parent.width
                    height: active ? implicitHeight + 4 : 0
                    sourceComponent: Item {
                        implicitWidth: forward.implicitWidth
                        implicitHeight: forward.implicitHeight
                        ForwardLine {
                            id: forward
                            width: parent.width
                            badge: bubble.look.forward
                            isMine: bubble.look.isMine
                            onPersonClicked: bubble.row.messages.openPerson(badge.personId)
                            onChatClicked: bubble.row.messages.openChat(badge.chatId)
                        }
                    }
                }
                Loader {
                    active: bubble.look.isAnswer
                    visible: active
                    width: parent.width
                    height: active ? implicitHeight + 6 : 0
                    sourceComponent: Item {
                        implicitWidth: quote.implicitWidth
                        implicitHeight: quote.implicitHeight
                        ReplyQuote {
                            id: quote
                            width: parent.width
                            height: implicitHeight
                            look: bubble.look
                            onClicked: bubble.row.messages.jumpTo(bubble.look.quotedId)
                        }
                    }
                }
                Repeater {
                    model: bubble.look.files
                    FileLine {
                        required property var modelData
                        width: column.width
                        height: implicitHeight + 6
                        file: modelData
                    }
                }
                Item {                      // a loader's own height can lag behind a text that is wrapped anew
                    width: parent.width
                    height: text.item ? text.item.implicitHeight : 0
                    implicitWidth: text.item ? text.item.implicitWidth : 0
                    Loader {
                        id: text
                        sourceComponent: bubble.look.layout.isTrailing && !bubble.look.layout.isJumbo ? trailing : stacked
                    }
                }
            }
        }
    }
    Loader {
        id: card
        parent: bubble.Window.contentItem
        z: 1
        active: place.isDragging
        sourceComponent: MessageDragCard {
            x: place.pointer.x
            y: place.pointer.y
            text: bubble.row.cardText
            messageId: bubble.row.recordId
        }
    }
    MouseArea {
        objectName: "selectArea"
        anchors.fill: parent
        visible: bubble.look.isSelecting
        onClicked: bubble.row.messages.toggleSelection(bubble.row.recordId)
    }
    Loader {
        x: 4
        anchors.verticalCenter: parent.verticalCenter
        active: bubble.hasBeenSelecting
        sourceComponent: SelectionCircle {
            property bool isReady: false
            isShown: isReady && bubble.look.isSelecting
            isSelected: bubble.look.isSelected
            Component.onCompleted: isReady = true
        }
    }
    Loader {
        id: menu
        active: false
        sourceComponent: MessageMenu {
            row: bubble.row
            onGone: menu.active = false
        }
    }
    Component {
        id: trailing
        TextWithTrailing {
            width: column.width
            maximumInlineWidth: bubble.limit
            text: MessageText {
                objectName: "messageText"
                maximumWidth: bubble.limit
                content: bubble.look.text
                isRevealed: bubble.isRevealed
                onRevealedChanged: bubble.isRevealed = isRevealed
            }
            trailing: MessageTime {
                look: bubble.look
                onRetried: bubble.row.messages.retry(bubble.row.recordId)
            }
        }
    }
    Component {
        id: stacked
        StackedText {
            width: column.width
            look: bubble.look
            maximumWidth: bubble.limit
            isRevealed: bubble.isRevealed
            onIsRevealedChanged: bubble.isRevealed = isRevealed
            onRetried: bubble.row.messages.retry(bubble.row.recordId)
        }
    }
}
