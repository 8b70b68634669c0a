import QtQuick
import Kolta.Ui
import Kolta.Screens

// A row of a conversation, for its list: a bubble, a line about the group or a call, the sign that more is coming, or
// nothing where an older row shows the whole album.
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

    Loader {
        id: content
        y: messageRow.height - height + 0.5 * (1 - messageRow.appearance) * height
        width: messageRow.width
        opacity: messageRow.fade
        sourceComponent: [null, loading, systemLine, call, bubble][messageRow.look.kind]
    }
    Component {
        id: loading
        Item {
            implicitHeight: 24 + 32
            HoneycombLoader {
                anchors.centerIn: parent
                size: 24
                strokeWidth: 2
                colors: [Theme.textSecondaryColor, Theme.textSecondaryColor]
            }
        }
    }
    Component {
        id: systemLine
        SystemLine { text: messageRow.look.line }
    }
    Component {
        id: call
        CallLine { call: messageRow.look.call }
    }
    Component {
        id: bubble
        Column {
            Loader {
                width: parent.width
                active: messageRow.look.day !== ""
                visible: active
                sourceComponent: DateChip { text: messageRow.look.day }
            }
            MessageBubble {
                width: parent.width
                row: messageRow
            }
        }
    }
}
