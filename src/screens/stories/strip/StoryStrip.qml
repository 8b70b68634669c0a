import QtQuick
import Kolta.Ui
import Kolta.Screens

// The own ring and those of the contacts, above the chat list.
Item {
    id: strip

    required property HomeStories stories
    property real shown: stories.isOpen ? 1 : 0
    property bool hasRoom: true
    signal keyboardFreed()                  // it has closed while the keyboard was in it

    function enter() {
        list.currentIndex = 0
        list.positionViewAtBeginning()
        list.currentItem.forceActiveFocus()
    }

    objectName: "storyStrip"
    height: hasRoom ? Math.round(100 * stories.heightFactor(shown)) : 0
    opacity: Math.max(0, (shown - 0.25) / 0.75)
    visible: hasRoom && (shown > 0 || stories.isOpen)
    clip: true
    Keys.onEscapePressed: stories.isOpen = false
    Behavior on shown { NumberAnimation { duration: Motion.ms(280); easing.type: Easing.OutCubic } }

    Connections {
        target: strip.stories
        function onNewStoryWanted() { if (!capture.active) capture.open() }        // one that is closing is spent
        function onOpenChanged() {
            if (strip.stories.isOpen)
                list.contentX = list.originX - list.leftMargin
            else if (list.activeFocus)
                strip.keyboardFreed()
        }
    }
    ListView {
        id: list

        readonly property real gap: strip.stories.gapBetween(count, strip.width)
        readonly property bool scrolls: gap < 0

        function step(distance) {
            currentIndex = Math.max(0, Math.min(currentIndex + distance, count - 1))
            currentItem.forceActiveFocus()
        }

        objectName: "storyRings"
        anchors.horizontalCenter: parent.horizontalCenter
        width: scrolls ? strip.width : count * (88 + gap) - gap
        height: 100
        leftMargin: scrolls ? 8 : 0
        rightMargin: leftMargin
        orientation: ListView.Horizontal
        spacing: Math.max(0, gap)
        interactive: scrolls
        keyNavigationEnabled: false
        highlightFollowsCurrentItem: false
        reuseItems: true
        cacheBuffer: strip.visible ? 352 : 0
        model: strip.stories.entries
        Accessible.role: Accessible.List
        Keys.onLeftPressed: step(-1)
        Keys.onRightPressed: step(1)
        delegate: StoryStripEntry {
            stories: strip.stories
            onUploadsWanted: uploads.open()
            onActiveFocusChanged: {
                if (!activeFocus)
                    return
                list.currentIndex = index
                list.positionViewAtIndex(index, ListView.Contain)
            }
        }

        SidewaysWheel {
            strip: list
            enabled: list.scrolls
        }
    }
    PopupLoader {
        id: capture
        sourceComponent: StoryRecordScreen {
            onMade: story => strip.stories.publish(story)
        }
    }
    PopupLoader {
        id: uploads
        sourceComponent: StoryUploadQueueSheet {}
    }
}
