import QtQuick
import Kolta.Ui
import Kolta.Screens

// The menu of a message, and what is opened from there.
Loader {
    id: popups
    objectName: "messagePopups"

    required property ConversationMessages messages
    property bool isLocked: false           // the chat: nothing of it is to be seen over the lock
    readonly property MessageCommands commands: messages ? messages.commands : null
    property MessageRowItem row             // whose menu it is; null once it is out of sight
    property Item bubble
    property bool isMine
    property bool canReact                  // a message that isn't sent yet has no reactions
    property var opened                     // the message, as it was then
    property var items
    property point pointer
    property var choice                     // in the menu; runs when that has gone
    property Component next                 // what the menu gives way to
    property string landing                 // an emoji on its way to the message

    function message() { return row ? row.message : opened }
    function run(item) { commands.run(item, message(), row) }
    function follow() {
        const chosen = choice, following = next, landed = landing
        choice = undefined
        next = null
        landing = ""
        if (item !== null && !item.isOpen)
            sourceComponent = undefined
        if (chosen !== undefined)
            run(chosen)
        if (following !== null)
            show(following)
        if (landed !== "" && row !== null)
            commands.react(row.message, landed)
    }
    // With a chosen emoji, that lies at `from`, the menu leaves. The reaction counts once both have arrived.
    function reactWithFlight(emoji, from) {
        if (bubble === null) {
            commands.react(message(), emoji)
        } else {
            const to = MessagePlaces.reactionLanding(bubble.mapToItem(null, 0, 0, bubble.width, bubble.height))
            commands.logFlight(message(), from, to)
            ReactionFlight.show(emoji, from, to)
            landing = emoji
        }
        item.close()
    }
    function offer(menu, row, bubble) {
        follow()                            // a menu may still be on its way out
        popups.row = row
        popups.bubble = bubble
        isMine = row.look.isMine
        canReact = row.recordId > 0
        opened = row.message
        items = commands.menuOf(row.message, menu === liftedMenu)
        show(menu)
    }
    function choose(item) {
        if (item.runsAtOnce)
            run(item)
        else
            choice = item
    }
    function show(popup) {
        sourceComponent = popup
        item.open()
    }

    onIsLockedChanged: {
        if (!isLocked)
            return
        item?.close()
        fileQuestions.close()
    }

    FilePopups {
        id: fileQuestions
        files: popups.commands ? popups.commands.files : null
    }
    StickerPopups { stickers: popups.commands ? popups.commands.stickers : null }
    Connections {
        target: popups.bubble
        function onPhaseChanged() { if (popups.bubble.isDragging && popups.item !== null) popups.item.close() }
    }
    Connections {
        target: popups.item
        function onGone() { Qt.callLater(popups.follow) }   // the popup may still be about to say what was chosen
    }
    Connections {
        target: popups.commands
        function onMenuWanted(row, bubble, pointer) {
            popups.pointer = pointer
            popups.offer(menu, row, bubble)
        }
        function onLiftedMenuWanted(row, bubble) { popups.offer(liftedMenu, row, bubble) }
        function onCopyWanted(text) { Clipboard.setText(text) }
        function onReadersWanted() { popups.show(readers) }
        function onDeletionWanted() { popups.show(deletion) }
        function onDeletionWantedOf(message) {
            popups.row = null
            popups.bubble = null
            popups.opened = message
            popups.show(deletion)
        }
        function onReportWanted() { popups.show(report) }
    }

    Component {
        id: menu
        MessageMenu {
            canReact: popups.canReact
            pointer: popups.pointer
            items: popups.items
            readers: popups.commands.readers
            onReacted: emoji => popups.commands.react(popups.message(), emoji)
            onMoreWanted: popups.next = reactionPicker
            onChosen: item => popups.choose(item)
        }
    }
    Component {
        id: liftedMenu
        LiftedMenu {
            bubble: popups.bubble
            isMine: popups.isMine
            canReact: popups.canReact
            items: popups.items
            readers: popups.commands.readers
            onReacted: (emoji, place) => popups.reactWithFlight(emoji, place)
            onPicked: emoji => {
                popups.commands.react(popups.message(), emoji)
                close()
            }
            onChosen: item => popups.choose(item)
        }
    }
    Component {
        id: reactionPicker
        ReactionPicker {
            pointer: popups.pointer
            onPicked: emoji => popups.commands.react(popups.message(), emoji)
        }
    }
    Component {
        id: readers
        ReadersSheet { readers: popups.commands.readers }
    }
    Component {
        id: deletion
        DeletionPopup {
            choice: popups.commands.deletionOf(popups.opened)
            bubble: popups.bubble
            onChosen: forEveryone => popups.commands.remove(popups.message(), forEveryone)
        }
    }
    Component {
        id: report
        ReportSheet {
            onChosen: reason => popups.commands.report(popups.message(), reason)
        }
    }
}
