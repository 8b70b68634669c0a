import QtQuick
import Kolta.Ui
import Kolta.Screens

// The menu of the viewer of stories, and the questions that it asks.
Item {
    id: dialogs

    required property StoryViewing viewing
    readonly property StoryActions deeds: viewing.actions

    function openMenu(button) {
        deeds.prepareMenu()
        menu.active = true
        menu.item.openAt(button, 0, button.height)
    }
    function closeAll() {
        for (const loader of [menu, caption, hideList, report, removal]) {
            if (loader.item)
                loader.item.close()
        }
    }
    function endQuestion() {                    // unless the next one was asked while this one faded
        if (![caption, hideList, report, removal].some(loader => loader.item !== null && loader.item.isOpen))
            deeds.decline()
    }

    Connections {
        target: dialogs.deeds
        function onCaptionAsked(text) {
            caption.open()
            caption.item.begin(text)
        }
        function onHideListAsked(users) {
            hideList.active = true
            hideList.item.initialUsers = users
            hideList.open()
        }
        function onReportAsked() { report.open() }
        function onRemovalAsked() { removal.open() }
    }
    PopupLoader {
        id: menu
        sourceComponent: Menu {
            objectName: "storyMenu"
            color: Qt.alpha("black", 0.72)
            borderColor: Qt.alpha("white", 0.12)
            shadowColor: "transparent"
            onOpened: dialogs.viewing.playback.setHeld(StoryPlayback.Menu, true)
            onGone: dialogs.viewing.playback.setHeld(StoryPlayback.Menu, false)

            Entry {
                objectName: "editStoryCaption"
                visible: dialogs.viewing.isOwn
                icon: "edit"
                text: Texts.edit
                onClicked: dialogs.deeds.editCaption()
            }
            Entry {
                objectName: "hideStory"
                visible: dialogs.viewing.isOwn
                icon: "visibility_off"
                text: dialogs.deeds.hideLabel
                onClicked: dialogs.deeds.editHideList()
            }
            Entry {
                objectName: "muteStoryAuthor"
                visible: dialogs.deeds.canMute
                icon: dialogs.deeds.isAuthorMuted ? "notifications_active" : "notifications_off"
                text: dialogs.deeds.isAuthorMuted ? Texts.unmuteStoryAuthor : Texts.muteStoryAuthor
                onClicked: dialogs.deeds.toggleMute()
            }
            Entry {
                objectName: "saveStory"
                icon: "download"
                text: Texts.saveStoryToGallery
                onClicked: dialogs.deeds.save()
            }
            Entry {
                objectName: "reportStory"
                visible: !dialogs.viewing.isOwn
                isDanger: true
                icon: "flag"
                text: Texts.reportStory
                onClicked: dialogs.deeds.report()
            }
        }
    }
    PopupLoader {
        id: caption
        sourceComponent: Dialog {
            id: question

            function begin(text) {
                field.text = text
                field.input.cursorPosition = field.input.length
                field.forceActiveFocus()
            }

            objectName: "storyCaptionDialog"
            dimColor: Qt.alpha("black", 0.5)
            title: Texts.changeStoryCaption
            onAccepted: {
                close()
                dialogs.deeds.answer(field.text)
            }
            onGone: dialogs.endQuestion()

            TextArea {
                id: field
                objectName: "changedStoryCaption"
                width: parent.width
                padding: 12
                maximumHeight: 104          // four lines
                hint: Texts.changedStoryCaptionHint
            }
            actions: [
                TextButton {
                    objectName: "cancelButton"
                    text: Texts.leaveAsItIs
                    onClicked: question.close()
                },
                TextButton {
                    objectName: "confirmButton"
                    text: Texts.saveMedia
                    color: Theme.accentColor
                    textColor: Theme.onAccentColor
                    onClicked: question.accepted()
                }
            ]
        }
    }
    PopupLoader {
        id: hideList
        sourceComponent: UserPickerSheet {
            title: Texts.shownStoryHiddenFrom
            onChosen: users => dialogs.deeds.answer(users)
            onGone: dialogs.endQuestion()
        }
    }
    PopupLoader {
        id: report
        sourceComponent: Question {
            deeds: dialogs.deeds
            dimColor: Qt.alpha("black", 0.5)
            title: Texts.reportStoryQuestion
            message: Texts.reportStoryMessage
            confirmText: Texts.reportStory
            onGone: dialogs.endQuestion()
        }
    }
    PopupLoader {
        id: removal
        sourceComponent: Question {
            deeds: dialogs.deeds
            dimColor: Qt.alpha("black", 0.4)
            title: Texts.deleteStoryQuestion
            message: Texts.deleteStoryMessage
            confirmText: Texts.deleteInMenu
            onGone: dialogs.endQuestion()
        }
    }

    component Entry: MenuItem {
        height: 44
        isOnDark: true
        iconSize: 18
        textColor: isDanger ? Theme.dangerRowColor : "white"
        iconColor: textColor
    }
    component Question: ConfirmDialog {
        property StoryActions deeds

        isDanger: true
        cancelText: Texts.leaveAsItIs
        onAccepted: deeds.answer(true)
    }
}
