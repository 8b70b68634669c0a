import QtQuick
import Kolta.Ui
import Kolta.Screens

// A row of a conversation, for its list.
MessageRowItem {
    id: messageRow

    property real appearance: 1             // 0 to 1
    property real fade: 1

    height: appearance * content.height
    clip: appearance < 1

    onEntranceChanged: {
        if (appears)
            appearing.start()
        if (fadesAsItAppears || fadesAlone)
            fading.start()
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
        y: messageRow.height - height + 0.5 * (1 - messageRow.appearance) * height
        width: messageRow.width
        maximumWidth: messageRow.width
        opacity: messageRow.fade
        row: messageRow
        contents: messageRow.look.row
    }
}
