import QtQuick
import Kolta.Ui
import Kolta.Screens

// The lower edge of an open chat: where the user writes or, when that can't be, why.
Item {
    id: bar

    required property ChatScreenItem screen

    // What the messages leave free. The box keeps its shape for a moment after a send; they go to their place at once.
    readonly property real settledRoom: screen.isWritable ? Math.max(composer.settledHeight, recording.settledRoom) + 4 + notices : height
    property real room
    readonly property real notices: request.height + notice.height

    onSettledRoomChanged: {
        roomChange.stop()
        roomChange.to = settledRoom
        if (screen.isWritable && room > 0)
            roomChange.start()
        else
            room = settledRoom
    }
    NumberAnimation {
        id: roomChange
        target: bar
        property: "room"
        duration: Motion.ms(220)
        easing.type: Easing.OutQuint
    }
    Connections {
        target: bar.screen.list.view
        function onTakingIn() { roomChange.complete() }     // one movement for the new message and for the room
    }

    height: screen.isWritable ? Math.max(composer.height, recording.room) + 4 + notices : screen.plate !== "" ? 64 : 0
    visible: height > 0

    ContactRequestBanner {
        id: request
        anchors { left: parent.left; right: parent.right; top: parent.top; topMargin: 4 }
        visible: isOpen && bar.screen.isWritable
        record: bar.screen.record
        onBlocked: bar.screen.back()
    }
    ContactNotice {
        id: notice
        anchors { left: parent.left; right: parent.right; top: request.bottom }
        visible: isShown && bar.screen.isWritable
        record: bar.screen.record
    }
    ComposerRow {
        id: composer
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: implicitHeight
        visible: bar.screen.isWritable
        enabled: bar.screen.isWritable
        composer: bar.screen.composer
        pasting: bar.screen.pasting
        leading: AttachButton { picking: bar.screen.picking; pasting: bar.screen.pasting }
        idleButton: MicrophoneButton { voice: bar.screen.voice }
        isCovered: recording.active
        suffix: [
            ChooserButton {
                objectName: "emojiButton"
                chooser: bar.screen.choosers.emoji
                label: Texts.emojiPanel
                icon: "insert_emoticon"
                content: Component { ComposerEmoji { composer: bar.screen.composer } }
            },
            ChooserButton {
                objectName: "stickerButton"
                chooser: bar.screen.choosers.stickers
                label: Texts.stickerPanel
                icon: "sticky_note_2"
                isFilled: true
                content: Component { ComposerStickers { composer: bar.screen.composer; chooser: bar.screen.choosers.stickers } }
            }
        ]
        textScale: bar.screen.textScale
        isGliding: bar.screen.glideWindow.open
    }
    Loader {
        id: recording

        readonly property real room: item !== null ? item.implicitHeight + 14 : 0
        readonly property real settledRoom: item !== null ? item.settledHeight + 14 : 0
        property Item focusBefore

        // Not while the user is elsewhere: what they type into a page over the chat would go into the text below it.
        function giveFocusBack() {
            if (!active && focusBefore !== null && focusBefore.enabled && bar.screen.activeFocus)
                focusBefore.forceActiveFocus()
        }

        anchors { left: parent.left; leftMargin: 14; right: parent.right; rightMargin: 14; bottom: parent.bottom; bottomMargin: 10 }
        active: bar.screen.voice.recorder.isOpen
        visible: bar.screen.isWritable
        sourceComponent: RecorderBar {
            recorder: bar.screen.voice.recorder
            composer: bar.screen.composer
            hasKeyboard: bar.screen.activeFocus
        }
        onActiveChanged: if (!active) Qt.callLater(giveFocusBack)
        onActiveFocusChanged: if (activeFocus && !active) Qt.callLater(giveFocusBack)

        Connections {
            target: bar.screen.voice
            function onBeginning() { recording.focusBefore = bar.Window.activeFocusItem }
        }
    }
    ConversationPlate {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        visible: bar.screen.plate !== ""
        text: bar.screen.plate
        icon: bar.screen.plateIcon
    }
}
