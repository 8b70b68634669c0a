import QtQuick
import Kolta.Ui
import Kolta.Screens

// A row of a conversation, for its list.
MessageRowItem {
    id: messageRow

    property real appearance: 1             // 0 to 1
    property real fade: 1
    property real room: 1                   // 1 to 0, as it goes

    height: appearance * room * content.height
    clip: appearance < 1 || room < 1
    opacity: isBurnt ? 0 : 1
    enabled: !isBurnt && !isFolding

    onEntranceChanged: {
        if (appears)
            appearing.start()
        if (fadesAsItAppears || fadesAlone)
            fading.start()
    }
    onIsFoldingChanged: {
        folding.stop()
        room = 1
        if (isFolding)
            folding.start()
    }
    NumberAnimation {
        id: folding
        target: messageRow
        property: "room"
        to: 0
        duration: Motion.ms(messageRow.isFoldingSlowly ? 750 : 300)
        easing {
            type: messageRow.isFoldingSlowly ? Easing.OutQuint : Easing.BezierSpline
            bezierCurve: [0.42, 0, 0.58, 1, 1, 1]
        }
    }
    NumberAnimation {
        id: appearing
        target: messageRow
        property: "appearance"
        from: 0
        to: 1
        duration: Motion.ms(400)
        easing.type: Easing.OutQuint
    }
    NumberAnimation {
        id: fading
        target: messageRow
        property: "fade"
        from: 0
        to: 1
        duration: Motion.ms(messageRow.fadesAlone ? 300 : 220)
        easing: Motion.easeOut
    }

    ContentColumn {
        id: content
        y: messageRow.room < 1 ? (messageRow.height - height) / 2 : messageRow.height - height + 0.5 * (1 - messageRow.appearance) * height
        width: messageRow.width
        maximumWidth: messageRow.width
        opacity: messageRow.fade
        row: messageRow
        contents: messageRow.look.row
    }
}
