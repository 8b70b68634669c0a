import QtQuick
import Kolta.Ui
import Kolta.Screens

// A story's caption, between the way back and the button that publishes it.
FocusScope {
    id: row

    property alias edit: edit
    property bool isEmojiOpen
    signal back()
    signal next()
    signal emojiToggled()
    signal entered()                        // the caption has got the keyboard

    height: Math.max(44, capsule.height)

    StoryRoundButton {
        id: backButton
        objectName: "leaveStoryEditor"
        anchors.bottom: parent.bottom
        icon: "arrow_back"
        iconSize: 22
        label: Texts.back
        onClicked: row.back()
    }
    Rectangle {
        id: capsule
        anchors { left: backButton.right; right: nextButton.left; margins: 8; verticalCenter: parent.verticalCenter }
        height: Math.max(40, view.height + 20)
        radius: 20
        color: Theme.buttonOnPictureColor

        Flickable {
            id: view
            anchors { left: parent.left; leftMargin: 14; right: toggle.left; verticalCenter: parent.verticalCenter }
            height: edit.implicitHeight * Math.min(1, 4 / edit.lineCount)
            contentHeight: edit.implicitHeight
            interactive: false
            clip: true

            EmojiTextEdit {
                id: edit

                function end(event) {
                    event.accepted = !(event.modifiers & Qt.ShiftModifier) && preeditText === ""
                    if (event.accepted)
                        nextButton.forceActiveFocus(Qt.TabFocusReason)
                }

                objectName: "newStoryCaption"
                width: view.width
                focus: true
                color: "white"
                selectedTextColor: "white"
                hint: Texts.newStoryCaption
                hintColor: Qt.alpha("white", 0.6)
                font.pixelSize: 15
                Keys.onReturnPressed: event => end(event)
                Keys.onEnterPressed: event => end(event)
                onActiveFocusChanged: if (activeFocus) row.entered()
                onCursorRectangleChanged: {
                    const below = cursorRectangle.y + cursorRectangle.height - view.height
                    view.contentY = Math.max(0, below, Math.min(view.contentY, cursorRectangle.y, implicitHeight - view.height))
                }

                TextWheel {
                    view: view
                    lineHeight: edit.cursorRectangle.height
                }
            }
        }
        IconButton {
            id: toggle
            objectName: "storyEmojiToggle"
            anchors { right: parent.right; bottom: parent.bottom }
            icon: row.isEmojiOpen ? "keyboard" : "sentiment_satisfied"
            iconSize: 22
            color: Qt.alpha("white", 0.7)
            isOnDark: true
            label: row.isEmojiOpen ? Texts.storyCaptionKeyboard : Texts.storyCaptionEmoji
            onClicked: row.emojiToggled()
        }
    }
    StoryRoundButton {
        id: nextButton
        objectName: "publishStory"
        anchors { right: parent.right; bottom: parent.bottom }
        icon: "arrow_forward"
        iconSize: 22
        color: Theme.onAccentColor
        groundColor: Theme.accentColor
        label: Texts.publishStory
        onClicked: row.next()
    }
}
