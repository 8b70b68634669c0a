import QtQuick
import Kolta.Ui
import Kolta.Screens

// The reactions to a message. They grow out of a corner with the first and go back into it with the last.
Item {
    id: reactions

    required property MessageRowItem row
    required property int origin
    required property real maximumWidth
    property messageLook none               // of a row that goes while this is still being made
    property real room: 1                               // 0 to 1, of the place they take
    property real pop: 1                                // 0 to 1 and a little beyond
    property int changes: 0                             // of the chips that are there

    // One line where there is room, else as many as it takes
    readonly property real wanted: {
        let sum = changes * 0 - 4
        for (let i = 0; i < chips.count; ++i)
            sum += 4 + (chips.itemAt(i) ? chips.itemAt(i).width : 0)
        return Math.max(0, sum)
    }
    readonly property real limit: maximumWidth < implicitWidth - 0.5 ? maximumWidth / room : wanted
    readonly property var places: {
        const places = []
        let x = 0, y = 0
        for (let i = 0; i < chips.count + changes * 0; ++i) {
            const chipWidth = chips.itemAt(i) ? chips.itemAt(i).width : 0
            if (x > 0 && x + chipWidth > limit + 0.5) {
                x = 0
                y += 32
            }
            places.push(Qt.point(x, y))
            x += chipWidth + 4
        }
        return places
    }
    readonly property real fullHeight: places.length > 0 ? places[places.length - 1].y + 30 : 0

    implicitWidth: wanted * room
    implicitHeight: fullHeight * room

    function follow() {
        leaving.stop()
        coming.stop()
        if (shown.isPresent)
            coming.start()
        else
            leaving.start()
    }
    Component.onCompleted: {
        if (row && row.gotReactions) {
            room = pop = 0
            coming.start()
        }
    }

    ShownReactions {
        id: shown
        reactions: (reactions.row ? reactions.row.look : reactions.none).reactions
        onIsPresentChanged: if (reactions.changes > 0) reactions.follow()
    }
    ParallelAnimation {
        id: coming
        NumberAnimation { target: reactions; property: "room"; to: 1; duration: Motion.ms(300); easing.type: Easing.OutQuint }
        NumberAnimation { target: reactions; property: "pop"; to: 1; duration: Motion.ms(300); easing.type: Easing.OutBack }
    }
    ParallelAnimation {
        id: leaving
        onFinished: shown.clear()
        NumberAnimation { target: reactions; properties: "room,pop"; to: 0; duration: Motion.ms(220); easing.type: Easing.OutQuad }
    }
    Item {
        readonly property bool isRight: reactions.origin === Item.TopRight

        x: isRight ? reactions.maximumWidth - width : 0
        width: Math.min(reactions.wanted, reactions.limit)
        height: reactions.fullHeight
        enabled: shown.isPresent
        opacity: reactions.room
        scale: Math.min(reactions.pop, 1.2)
        transformOrigin: reactions.origin

        Repeater {
            id: chips
            model: shown
            onItemAdded: ++reactions.changes
            onItemRemoved: ++reactions.changes

            ReactionChipView {
                required property int index
                required property bool isNew

                readonly property point place: reactions.places[index] ?? Qt.point(0, 0)

                x: place.x
                y: place.y
                row: reactions.row
                popsIn: isNew
                onClicked: reactions.row.messages.commands.react(reactions.row.message, chip.emoji)
            }
        }
    }
}
