import QtQuick
import Kolta.Ui
import Kolta.Screens

// A channel's posts from the bottom up. Older ones are asked for before the top is reached.
ListView {
    id: list

    required property NewsFeed feed
    property real revealed: 0

    function step(by) {                     // upwards
        const isOnPost = KeyboardFocus.isShown && currentItem !== null && currentItem.activeFocus
        const wanted = isOnPost ? currentIndex + by : indexAt(width / 2, contentY + height - bottomMargin - 8)
        currentIndex = Math.max(0, Math.min(wanted, count - 1))
        KeyboardFocus.setShown(true)
        if (currentItem === null)
            return
        currentItem.forceActiveFocus()
        scrollTo(Math.min(currentItem.y - topMargin, Math.max(contentY, currentItem.y + currentItem.height + bottomMargin - height)))
    }
    function scrollTo(y) {
        const end = originY + contentHeight + bottomMargin - height
        contentY = Math.min(end, Math.max(y, originY - topMargin))
    }
    function maybeLoadMore() {
        if (count > 0 && contentY < originY - topMargin + 300)
            feed.loadMore()
    }

    objectName: "posts"
    model: feed
    verticalLayoutDirection: ListView.BottomToTop
    topMargin: 70
    bottomMargin: 66
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    currentIndex: -1
    keyNavigationEnabled: false
    highlightFollowsCurrentItem: false
    activeFocusOnTab: true
    opacity: revealed
    transform: Translate { y: 14 * (1 - list.revealed) }
    Accessible.role: Accessible.List
    Keys.onUpPressed: step(1)
    Keys.onDownPressed: step(-1)
    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_PageUp || event.key === Qt.Key_PageDown
        if (event.accepted)
            scrollTo(contentY + (event.key === Qt.Key_PageUp ? -1 : 1) * (height - topMargin - bottomMargin))
    }
    onContentYChanged: Qt.callLater(maybeLoadMore)      // the first layout passes places where nobody is
    onHeightChanged: Qt.callLater(maybeLoadMore)
    onContentHeightChanged: Qt.callLater(maybeLoadMore)         // a page may be lower than the window

    footer: Item {
        width: list.width
        height: list.feed.isLoadingMore ? 56 : 0

        HoneycombLoader {
            objectName: "olderPostsArrive"
            anchors.centerIn: parent
            visible: list.feed.isLoadingMore
            size: 24
            strokeWidth: 2
        }
    }
    NumberAnimation on revealed {
        running: !list.feed.isLoading
        to: 1
        duration: Motion.ms(300)
        easing.type: Easing.OutQuint
    }
    ScrollBar {
        target: list
    }
}
