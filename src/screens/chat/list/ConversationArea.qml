import QtQuick
import Kolta.Screens
import Kolta.Ui

// The messages of an open chat or, while there are none, why. Their texts can be selected across each other.
TextSelectionArea {
    id: area

    required property ConversationList list
    property alias delegate: messages.delegate
    property alias topInset: messages.topInset
    readonly property Item focused: Window.activeFocusItem

    signal tapped()
    signal dragStarted()

    onFocusedChanged: {                     // Tab leads to what can be pressed in messages, also above and below the visible ones
        let item = KeyboardFocus.isShown ? focused : null
        while (item !== null && item !== messages)
            item = item.parent
        if (item === null)
            return
        const top = messages.mapFromItem(focused, 0, 0).y - 8, bottom = top + focused.height + 16
        const hiddenAbove = visibleTop - top, hiddenBelow = bottom - visibleBottom
        if (hiddenAbove > 0 || hiddenBelow > 0)
            messages.jumpTo(messages.offset + (hiddenAbove > 0 ? hiddenAbove : -hiddenBelow))
    }

    visibleTop: messages.topInset
    visibleBottom: height - messages.bottomInset

    EndlessList {
        id: messages

        property real slide: area.list.revealed ? 0 : 1

        objectName: "messages"
        anchors.fill: parent
        visible: area.list.content === ConversationList.Messages
        opacity: area.list.revealed ? 1 : 0
        sideInset: 6
        bottomInset: area.list.bottomBarHeight + 10
        model: area.list.rows
        pointerDown: press.active
        Accessible.role: Accessible.List
        transform: [
            Scale {
                origin { x: messages.width / 2; y: messages.height }
                xScale: 1 - 0.025 * messages.slide
                yScale: xScale
            },
            Translate { y: 0.06 * messages.height * messages.slide }
        ]
        Component.onCompleted: area.list.view = messages
        onDragStarted: area.dragStarted()
        onScrolled: area.follow()
        Behavior on opacity { NumberAnimation { duration: Motion.ms(220); easing: Motion.easeOut } }
        Behavior on slide { NumberAnimation { duration: Motion.ms(300); easing.type: Easing.OutQuint } }

        PointHandler { id: press }
        ClickHandler { onTapped: area.tapped() }
        FlingHandler {
            property real last: 0

            acceptedDevices: PointerDevice.TouchScreen
            xAxis.enabled: false
            onTranslationChanged: {
                if (!active)
                    return
                messages.dragBy(activeTranslation.y - last)
                last = activeTranslation.y
            }
            onActiveChanged: {
                if (active)
                    messages.beginDrag()
                else
                    messages.endDrag(speed.y)
                last = 0
            }
        }
    }
    ConversationScrollBar {
        anchors { right: parent.right; top: parent.top; topMargin: messages.topInset; bottom: parent.bottom; bottomMargin: messages.bottomInset }
        messages: messages
        list: area.list
    }
    FrameAnimation {
        running: area.scrollSpeed !== 0
        // After a long frame it goes no further: a message that is leapt over would be missing in the selection.
        onTriggered: messages.jumpTo(messages.offset - area.scrollSpeed * Math.min(frameTime, 0.05))
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: opacity > 0
        opacity: area.list.jumping ? 1 : 0
        size: 26
        strokeWidth: 2
        colors: [Theme.textSecondaryColor, Theme.textSecondaryColor]
        Behavior on opacity { NumberAnimation { duration: Motion.ms(200) } }
    }
    Column {
        anchors.centerIn: parent
        visible: area.list.content === ConversationList.Loading || area.list.content === ConversationList.NoConnection
        spacing: 12

        HoneycombLoader {
            anchors.horizontalCenter: parent.horizontalCenter
            opacity: 0.5
            size: 28
            strokeWidth: 2.5
            colors: [Theme.textSecondaryColor, Theme.textSecondaryColor]
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            opacity: 0.6
            text: area.list.content === ConversationList.NoConnection ? Texts.noConnection : Texts.loading
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
    }
    Label {
        anchors.centerIn: parent
        visible: area.list.content === ConversationList.Empty
        text: Texts.startConversation
        color: Theme.textSecondaryColor
        font.pixelSize: 15
    }
}
