import QtQuick
import Kolta.Ui
import Kolta.Screens

// Somebody's picture inside the ring of their stories.
Item {
    id: ring

    required property storyStripItem person
    property int segments: person.segments
    property bool hasFailed: false
    property real size: 62
    readonly property bool isShown: segments > 0 || hasFailed

    width: size
    height: size

    StoryRingPainter {
        anchors.fill: parent
        segmentCount: ring.segments
        strokeWidth: 2.5
        colors: ring.hasFailed ? [Theme.failedStoryColor, Theme.failedStoryColor] : [Theme.loaderStartColor, Theme.loaderEndColor]
        viewedColor: Theme.seenStoryColor
        viewedFlags: ring.person.viewedFlags
    }
    Rectangle {
        anchors { fill: parent; margins: 2.5 }
        visible: ring.isShown
        radius: width / 2
        color: Theme.scaffoldBackgroundColor
    }
    AvatarCircle {
        anchors.centerIn: parent
        size: ring.size - (ring.isShown ? 8 : 0)
        radius: size / 2
        color: Theme.dark ? Theme.cardColor : Theme.primaryColor
        letterColor: "white"
        url: ring.person.avatarUrl
        name: ring.person.name
    }
}
