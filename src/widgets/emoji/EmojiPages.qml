import QtQuick
import Kolta.Ui

// A page of emoji for each category. One turns them by a swipe to the side, or straight to any.
Item {
    id: pages

    required property var categories
    required property real emojiSize
    required property int fixedColumns
    required property bool isByFont
    required property color cellColor
    property int current: 0
    property int next: -1                   // coming in, from its side
    property real turn: 0                   // 0 to 1, of that
    readonly property real place: next < 0 ? current : current + (next - current) * turn
    signal picked(string emoji)
    signal turned()                         // another page has settled

    function page() { return slots.itemAt(current).item }
    function turnTo(index) {
        settle()
        if (index === current)
            return
        next = index
        finish(true)
    }
    function finish(isOver) {
        motion.to = isOver ? 1 : 0
        if (motion.duration > 0)
            motion.start()
        else
            settle()
    }
    function settle() {
        motion.stop()
        const isOver = next >= 0 && motion.to === 1
        if (isOver)
            current = next
        next = -1
        turn = 0
        if (isOver)
            turned()
    }

    clip: true

    Repeater {
        id: slots
        model: pages.categories

        Loader {
            readonly property bool isSeen: index === pages.current || index === pages.next
            readonly property int side: index === pages.current ? 0 : pages.next > pages.current ? 1 : -1
            readonly property int way: pages.next > pages.current ? 1 : -1

            x: (side - (pages.next < 0 ? 0 : way * pages.turn)) * width
            width: pages.width
            height: pages.height
            visible: isSeen
            active: false
            onIsSeenChanged: if (isSeen) active = true
            Component.onCompleted: if (isSeen) active = true
            sourceComponent: EmojiPage {
                objectName: modelData + "Page"
                emojis: EmojiSet.emojis(modelData)
                emojiSize: pages.emojiSize
                fixedColumns: pages.fixedColumns
                isByFont: pages.isByFont
                cellColor: pages.cellColor
                onPicked: emoji => pages.picked(emoji)
            }
        }
    }
    NumberAnimation {
        id: motion
        target: pages
        property: "turn"
        duration: Motion.ms(300)
        easing.type: Easing.OutCubic
        onFinished: pages.settle()
    }
    DragHandler {
        target: null
        yAxis.enabled: false
        onActiveChanged: {
            if (active)
                pages.settle()
            else if (pages.next >= 0)
                pages.finish(pages.turn > 0.3)
        }
        onActiveTranslationChanged: {
            if (!active)
                return
            const next = pages.current + (activeTranslation.x < 0 ? 1 : -1)
            const isThere = next >= 0 && next < pages.categories.length
            pages.next = isThere ? next : -1
            pages.turn = isThere ? Math.min(1, Math.abs(activeTranslation.x) / pages.width) : 0
        }
    }
}
