import QtQuick
import Kolta.Ui
import Kolta.Screens

// What lies over a story, below the window's title bar. Only its buttons and links take the pointer.
Item {
    id: overlays

    required property StoryViewing viewing
    readonly property storyLook look: viewing.look
    readonly property alias authorAvatar: header.avatar
    readonly property real headHeight: more.y + more.height
    signal closeWanted()
    signal menuWanted(Item button)

    Rectangle {                             // so that white is seen on white
        anchors { left: parent.left; right: parent.right; top: parent.top; topMargin: -overlays.y }
        height: overlays.y + 88
        gradient: Gradient {
            GradientStop { position: 0; color: Qt.alpha("black", 0.45) }
            GradientStop { position: 1; color: "transparent" }
        }
    }
    Rectangle {
        id: captionShade
        anchors { left: parent.left; right: parent.right; top: caption.top; topMargin: -56; bottom: parent.bottom }
        visible: caption.visible
        gradient: Gradient {                // full from the first line on, however many there are
            GradientStop { position: 0; color: "transparent" }
            GradientStop { position: 56 / captionShade.height; color: Qt.alpha("black", 0.56) }
            GradientStop { position: 1; color: Qt.alpha("black", 0.56) }
        }
    }
    StoryProgressBars {
        anchors { left: parent.left; right: parent.right; top: parent.top; margins: 8; topMargin: 6 }
        playback: overlays.viewing.playback
    }
    StoryAuthorHeader {
        id: header
        x: 14
        y: 33
        visible: overlays.look.hasAuthor
        enabled: !overlays.viewing.isOwn
        look: overlays.look
        onClicked: overlays.viewing.openChatWithAuthor()
    }
    StoryUploadPill {
        x: 14
        y: 78
        visible: upload.text !== ""
        upload: overlays.look.upload
        onClicked: overlays.viewing.retryUpload()
    }
    StoryCircleButton {
        id: more
        objectName: "storyMenuButton"
        anchors { right: parent.right; rightMargin: 64 }
        y: 28
        icon: "more_horiz"
        label: Texts.storyViewerMenu
        onClicked: overlays.menuWanted(more)
    }
    StoryCircleButton {
        objectName: "closeStoryViewer"
        anchors { right: parent.right; rightMargin: 8 }
        y: 28
        icon: "close"
        label: Texts.closeStoryViewer
        onClicked: overlays.closeWanted()
    }
    RichText {
        id: caption
        objectName: "shownStoryCaption"
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 28; bottomMargin: overlays.viewing.isOwn ? 96 : 88 }
        visible: overlays.look.hasCaption
        runs: overlays.look.caption
        color: "white"
        font.pixelSize: 17
        lineHeight: 1.3
        maximumLineCount: 4
        underlinesLinks: true
        onLinkActivated: link => LinkOpener.open(link)
    }
    StoryAudienceStatus {
        anchors { left: parent.left; leftMargin: 18; bottom: parent.bottom; bottomMargin: 44 }
        visible: audience.viewCount > 0
        audience: overlays.viewing.audience
    }
    StoryCircleButton {
        objectName: "deleteStory"
        anchors { right: parent.right; rightMargin: 18; bottom: parent.bottom; bottomMargin: 36 }
        visible: overlays.viewing.isOwn
        width: 44
        circleSize: 44
        ground: Theme.dangerColor
        icon: "delete_outline"
        label: Texts.deleteInMenu
        onClicked: overlays.viewing.actions.remove()
    }
}
