import QtQuick
import Kolta.Ui
import Kolta.Screens

// The stories of one author over the whole window. StoryViewer opens it.
ZoomPopup {
    id: viewer

    required property StoryViewing viewing
    readonly property StoryPlayback playback: viewing.playback
    readonly property StoryAudience audience: viewing.audience
    readonly property bool isAnswering: viewing.reply.mode !== StoryReply.Idle
    readonly property real titleBarHeight: 32
    readonly property bool isUnseen: isOutOfSight || !Attendance.isInView
    readonly property bool isAway: isOutOfSight || !Attendance.isOnScreen           // not even behind another window

    function leave() {
        dialogs.closeAll()
        close()
    }

    objectName: "storyViewer"
    style: ({ curve: Motion.zoomStyle.curve, duration: Motion.ms(250), reverseCurve: Motion.zoomStyle.curve, reverseDuration: Motion.ms(200) })
    smallest: 0.12
    dimColor: "black"
    fillsWindow: true
    closesOnEscape: false
    onOpened: {
        playback.setHeld(StoryPlayback.Unseen, isUnseen)
        viewing.begin(viewer)
    }
    onClosed: viewing.end()
    onIsAwayChanged: playback.setAway(isAway)
    onIsUnseenChanged: playback.setHeld(StoryPlayback.Unseen, isUnseen)
    onActiveFocusChanged: playback.setHeld(StoryPlayback.Press, false)      // the key is let go elsewhere
    Keys.onPressed: event => {
        event.accepted = !isAnswering && [Qt.Key_Left, Qt.Key_Right, Qt.Key_Space, Qt.Key_Escape].includes(event.key)
        if (!event.accepted)
            return
        if (event.key === Qt.Key_Left)
            viewing.goPrev()
        else if (event.key === Qt.Key_Right)
            viewing.goNext()
        else if (event.isAutoRepeat)        // a button that has the space bar also keeps its release
            return
        else if (event.key === Qt.Key_Space)
            playback.setHeld(StoryPlayback.Press, true)
        else
            audience.isOpen ? audience.close() : leave()
    }
    Keys.onReleased: event => { if (event.key === Qt.Key_Space && !event.isAutoRepeat) playback.setHeld(StoryPlayback.Press, false) }

    Connections {
        target: viewer.viewing
        function onCloseWanted() { viewer.leave() }
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
    }
    Item {
        anchors.fill: parent
        scale: viewer.audience.isOpen ? 0.78 : 1
        transformOrigin: Item.Top
        layer { enabled: scale < 1; smooth: true }          // else its words would lose pixels
        Behavior on scale { NumberAnimation { duration: Motion.ms(240); easing.type: Easing.OutCubic } }

        StorySlides {
            id: slides
            anchors.fill: parent
            media: viewer.playback.media
            transform: [
                Scale { origin.x: zones.zoomOrigin.x; origin.y: zones.zoomOrigin.y; xScale: zones.zoom; yScale: zones.zoom },
                Translate { x: zones.pan.x; y: zones.pan.y }
            ]
        }
        StoryPlaceholder {
            anchors.fill: parent
            visible: viewer.isOpen && !slides.isShown
            look: viewer.viewing.look
            isOverPicture: slides.hasPicture
        }
        StoryTapZones {
            id: zones
            anchors.fill: parent
            viewing: viewer.viewing
            onSwipedDown: viewer.leave()
        }
        StoryOverlays {
            id: overlays
            anchors { fill: parent; topMargin: viewer.titleBarHeight }
            viewing: viewer.viewing
            onCloseWanted: viewer.leave()
            onMenuWanted: button => dialogs.openMenu(button)
        }
    }
    HoneycombLoader {
        objectName: "storyQuestionLoading"
        anchors.centerIn: parent
        visible: viewer.viewing.actions.isFetching
        colors: ["white", "white"]
    }
    ViewerArrow {
        objectName: "previousStory"
        anchors { left: parent.left; leftMargin: 12; verticalCenter: parent.verticalCenter }
        visible: !viewer.audience.isOpen
        icon: "chevron_left"
        Accessible.name: Texts.previousStory
        onClicked: viewer.viewing.goPrev()
    }
    ViewerArrow {
        objectName: "nextStory"
        anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
        visible: !viewer.audience.isOpen
        icon: "chevron_right"
        Accessible.name: Texts.nextStory
        onClicked: viewer.viewing.goNext()
    }
    Loader {
        anchors.fill: parent
        sourceComponent: viewer.viewing.isOwn ? audiencePanel : replyLayer
    }
    Component {
        id: replyLayer
        StoryReplyLayer {
            reply: viewer.viewing.reply
            screen: viewer
            isLiked: viewer.viewing.look.isLiked
            headHeight: overlays.y + overlays.headHeight
            author: overlays.authorAvatar
            onEnded: zones.forceActiveFocus()
        }
    }
    Component {
        id: audiencePanel
        StoryAudiencePanel {
            audience: viewer.audience
            onPersonChosen: userId => viewer.viewing.openChatWith(userId)
        }
    }
    StoryDialogs {
        id: dialogs
        viewing: viewer.viewing
    }
}
