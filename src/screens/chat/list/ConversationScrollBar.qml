import QtQuick
import Kolta.Screens
import Kolta.Ui

// The way through a conversation, at its right edge. While it is dragged, the day that is seen stands beside it.
Item {
    id: bar

    required property EndlessList messages
    required property ConversationList list
    readonly property real length: Math.max(32, height * height / (height + messages.maximumOffset))
    readonly property real way: height - length
    readonly property real handleY: way * (1 - messages.offset / Math.max(messages.maximumOffset, 1))
    readonly property bool isInUse: messages.moving || grip.containsMouse || grip.pressed || lastMove.running

    width: 12
    visible: messages.visible && messages.maximumOffset > 0

    Timer {
        id: lastMove
        interval: 800
    }
    Connections {
        target: bar.messages
        function onScrolled() { lastMove.restart() }
    }
    Rectangle {
        id: handle
        anchors { right: parent.right; rightMargin: 3 }
        y: Math.max(0, Math.min(bar.handleY, bar.way))
        width: grip.containsMouse || grip.pressed ? 6 : 4
        height: bar.length
        radius: width / 2
        color: Theme.textSecondaryColor
        opacity: bar.isInUse ? 0.6 : 0
        Behavior on opacity { NumberAnimation { duration: Motion.ms(150) } }
    }
    MouseArea {
        id: grip
        objectName: "conversationScrollBar"

        property real grabbedAt                 // within the handle

        function scrollTo(handleY) {
            const share = Math.max(0, Math.min(handleY / Math.max(bar.way, 1), 1))
            bar.messages.jumpTo((1 - share) * bar.messages.maximumOffset)
        }

        anchors.fill: parent
        hoverEnabled: true
        preventStealing: true
        onPressed: mouse => {
            const inHandle = mouse.y >= handle.y && mouse.y <= handle.y + bar.length
            grabbedAt = inHandle ? mouse.y - handle.y : bar.length / 2
            if (!inHandle)
                scrollTo(mouse.y - grabbedAt)
        }
        onPositionChanged: mouse => { if (pressed) scrollTo(mouse.y - grabbedAt) }
    }
    Rectangle {
        anchors { right: parent.left; rightMargin: 8 }
        y: Math.max(0, Math.min(handle.y + (handle.height - height) / 2, bar.height - height))
        visible: grip.pressed && day.text !== ""
        width: day.implicitWidth + 20
        height: 28
        radius: 14
        color: Theme.cardColor

        Label {
            id: day
            objectName: "scrolledDay"
            anchors.centerIn: parent
            text: bar.list.dateBadge.text
            font { pixelSize: 12; weight: 500 }
        }
    }
}
