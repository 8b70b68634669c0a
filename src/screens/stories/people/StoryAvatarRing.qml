import QtQuick
import Kolta.Ui
import Kolta.Screens

// The ring of somebody's stories around their round picture, which is 6 pixels smaller and stays where it is with and
// without it. Who wants a click to open them calls openStories(): it answers false when there are none.
Item {
    id: frame

    property alias userId: ring.userId
    property real size: 46
    readonly property bool hasStories: ring.segmentCount > 0
    default property alias picture: inside.data

    function openStories() { return StoryViewer.openStoriesFor(userId) }

    implicitWidth: size
    implicitHeight: size

    FeedStoryRing {
        id: ring
        objectName: "storyRing" + userId
        anchors.fill: parent
        visible: frame.hasStories
        colors: [Theme.loaderStartColor, Theme.loaderEndColor]
        viewedColor: Theme.seenStoryColor
    }
    Item {
        id: inside
        anchors { fill: parent; margins: 3 }
    }
}
