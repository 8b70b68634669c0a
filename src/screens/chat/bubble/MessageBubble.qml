import QtQuick
import Kolta.Ui
import Kolta.Screens

// A message on its author's side of the conversation.
ContentItem {
    id: bubble

    property messageLook look: row.look

    readonly property real lead: look.isMine ? 0 : look.hasAvatar ? 52 : 6
    readonly property real tail: look.isMine ? 6 : 0
    readonly property real padding: look.layout.sideSpace
    readonly property real limit: Math.min(width - lead - tail - 44, look.layout.maximumWidth(Window.width)) - 2 * padding
    readonly property real contentWidth: Math.max(padding > 2 ? 80 - 2 * padding : 0, Math.min(limit, column.implicitWidth))

    property bool hasBeenSelecting: false
    property bool isSeenFromStart: false    // of the selecting
    property real shift: look.isSelecting && !look.isMine ? 34 : 0      // for the circles

    implicitHeight: place.height + 6 + reactions.gap + reactions.height
    onLookChanged: {
        if (!look.isSelecting || hasBeenSelecting)
            return
        isSeenFromStart = row.visible
        hasBeenSelecting = true
    }
    Behavior on shift { NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }

    Loader {
        active: bubble.look.hasAvatar
        x: 8 + bubble.shift
        anchors { bottom: place.bottom; bottomMargin: 1 }
        sourceComponent: AuthorAvatar { sender: bubble.look.sender }
    }
    HoldToDrag {
        id: place
        objectName: "bubble" + bubble.row.recordId
        x: bubble.look.isMine ? bubble.width - bubble.tail - width : bubble.lead + bubble.shift
        y: 3
        width: frame.width
        height: frame.height
        opacity: isLifted ? 0 : isDragging ? 0.4 : 1
        scale: isHeld ? 0.95 : 1
        transformOrigin: bubble.look.isMine ? Item.Right : Item.Left
        onHeldLong: bubble.row.messages.commands.liftedMenuWanted(bubble.row, place)
        onDropped: card.item.Drag.drop()

        property bool isLifted: false       // its picture stands beside its menu

        Behavior on scale { enabled: !place.isLifted; NumberAnimation { duration: Motion.ms(300); easing: Motion.easeOut } }

        RoundedBox {
            id: frame

            readonly property bool isRound: bubble.look.layout.isRound
            readonly property real corner: isRound ? height / 2 : 18

            width: bubble.contentWidth + 2 * bubble.padding
            height: column.height + 2 * bubble.look.layout.spaceAbove
            clip: bubble.row.isJustEdited
            radius: corner
            bottomLeftRadius: !isRound && !bubble.look.isMine && bubble.look.isLastInRun ? 3 : corner
            bottomRightRadius: !isRound && bubble.look.isMine && bubble.look.isLastInRun ? 3 : corner
            color: !bubble.look.layout.hasFrame ? "transparent" : bubble.look.isMine ? Theme.bubbleSentStartColor : Theme.bubbleReceivedColor
            endColor: !bubble.look.layout.hasFrame ? "transparent" : bubble.look.isMine ? Theme.bubbleSentEndColor : Theme.bubbleReceivedColor
            Behavior on width { enabled: bubble.row.isJustEdited; NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }
            Behavior on height { enabled: bubble.row.isJustEdited; NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }

            ClickHandler {
                acceptedButtons: Qt.RightButton
                enabled: !bubble.look.isSelecting
                onTapped: point => bubble.row.messages.commands.menuWanted(bubble.row, place, frame.mapToItem(null, point.position))
            }
            ContentColumn {
                id: column
                x: bubble.padding
                y: bubble.look.layout.spaceAbove
                width: bubble.contentWidth
                maximumWidth: bubble.limit
                row: bubble.row
                contents: bubble.look.bubble
            }
        }
    }
    MessageReactions {                      // where they don't stand beside the time
        id: reactions

        readonly property real gap: Math.min(4, height / 5)     // grows with them

        x: bubble.look.isMine ? place.x + place.width - width : place.x
        y: place.y + place.height + gap
        width: Math.min(implicitWidth, bubble.width - bubble.lead - bubble.tail - 12)
        row: bubble.row
        isWanted: bubble.look.layout.hasReactionsBelow
        origin: bubble.look.isMine ? Item.TopRight : Item.TopLeft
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
            messageIds: bubble.row.messages.albumOf(bubble.row.recordId)
        }
    }
    MouseArea {
        objectName: "selectArea"
        anchors.fill: parent
        visible: bubble.look.isSelecting
        onClicked: mouse => {
            const picture = pictureAt(mouse.x, mouse.y)
            if (picture)
                bubble.row.messages.toggleSingleSelection(picture)
            else
                bubble.row.messages.toggleSelection(bubble.row.recordId)
        }
        function pictureAt(x, y) {          // of an album
            const inColumn = mapToItem(column, x, y)
            const part = column.childAt(inColumn.x, inColumn.y) as MediaGrid
            return part && part.content.isAlbum ? part.messageAt(mapToItem(part, x, y)) : 0
        }
    }
    Loader {
        x: 4
        anchors.verticalCenter: parent.verticalCenter
        active: bubble.hasBeenSelecting && (bubble.row.visible || item !== null)
        sourceComponent: SelectionCircle {
            property bool isReady: !bubble.isSeenFromStart
            isShown: isReady && bubble.look.isSelecting
            isSelected: bubble.look.isSelected
            Component.onCompleted: isReady = true
        }
    }
}
