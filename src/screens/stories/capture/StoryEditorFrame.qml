import QtQuick
import Kolta.Ui
import Kolta.Screens

// What the editors of photos and of films share: the caption, the options and the ways on and back.
Popup {
    id: frame

    property alias draft: draft
    property alias stage: stage.data        // takes all room that the rest leaves
    property alias tools: tools.data        // above the caption
    property alias buttons: buttons.data    // beside that of the options
    property alias cover: cover.data        // over all of it, until it is ready
    property bool isReady: true
    property bool isEmojiOpen: false
    signal confirmed()
    signal made(var story)

    function toggleEmoji() {
        if (isEmojiOpen) {
            caption.edit.forceActiveFocus()
            isEmojiOpen = false
        } else {
            stage.forceActiveFocus()
            emojiDelay.restart()
        }
    }

    style: Motion.sheetStyle
    fillsWindow: true
    closesOnPressOutside: false

    StoryDraft {
        id: draft
        caption: caption.edit.emojis.text
    }
    Timer {
        id: emojiDelay
        interval: 50
        onTriggered: frame.isEmojiOpen = true
    }
    Rectangle {
        y: (1 - frame.shown) * height
        width: parent.width
        height: parent.height
        color: "black"

        FocusScope {
            anchors.fill: parent
            enabled: frame.isReady
            focus: enabled
            opacity: frame.isReady ? 1 : 0.01       // a film begins once its place is drawn
            Keys.onEscapePressed: event => {
                event.accepted = frame.isEmojiOpen || caption.edit.activeFocus
                if (frame.isEmojiOpen)
                    frame.toggleEmoji()
                else if (caption.edit.activeFocus)
                    stage.forceActiveFocus()
            }

            Item {
                id: stage
                anchors { left: parent.left; right: parent.right; top: parent.top; topMargin: 32; bottom: foot.top; bottomMargin: 8 }
            }
            Row {
                anchors { right: parent.right; rightMargin: 14; top: parent.top; topMargin: 40 }
                spacing: 8

                Row {
                    id: buttons
                }
                StoryRoundButton {
                    id: more
                    objectName: "storyOptions"
                    width: 40
                    height: 40
                    icon: "more_horiz"
                    iconSize: 20
                    label: Texts.storyOptions
                    onClicked: options.openAt(more, 0, height + 4)
                }
            }
            Column {
                id: foot
                anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
                width: Math.min(parent.width, 720)

                Column {
                    id: tools
                    width: parent.width
                }
                StoryCaptionRow {
                    id: caption
                    x: 14
                    width: parent.width - 28
                    focus: true
                    isEmojiOpen: frame.isEmojiOpen
                    onBack: frame.close()
                    onNext: frame.confirmed()
                    onEmojiToggled: frame.toggleEmoji()
                    onEntered: frame.isEmojiOpen = false
                }
                Item {
                    width: 1
                    height: frame.isEmojiOpen ? 8 : 14
                }
                Loader {
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: Math.min(parent.width, 420)
                    height: active ? Math.min(280, frame.height / 2) : 0
                    active: frame.isEmojiOpen
                    sourceComponent: StoryEmojiPanel { target: caption.edit.emojis }
                    onLoaded: item.forceActiveFocus()
                }
            }
        }
        Item {
            id: cover
            anchors.fill: parent
            visible: !frame.isReady
        }
    }
    Menu {
        id: options

        MenuItem {
            objectName: "hideStoryFrom"
            icon: "visibility_off"
            text: draft.hiddenFrom.length === 0 ? Texts.hideNewStoryFrom : Texts.newStoryHiddenFrom.arg(draft.hiddenFrom.length)
            onClicked: people.open()
        }
        MenuItem {
            objectName: "archiveStory"
            icon: draft.archiveInProfile ? "check_box" : "check_box_outline_blank"
            text: Texts.keepStoryInProfile
            Accessible.checkable: true
            Accessible.checked: draft.archiveInProfile
            onClicked: draft.archiveInProfile = !draft.archiveInProfile
        }
    }
    PopupLoader {
        id: people
        sourceComponent: UserPickerSheet {
            title: Texts.hideThisStoryFrom
            initialUsers: draft.hiddenFrom
            onChosen: users => draft.hiddenFrom = users
        }
    }
}
