import QtQuick
import Kolta.Ui
import Kolta.Screens

// Over the own ring: how far an upload has come, how many have failed, and the way to a new story.
Item {
    id: marks

    required property ownStoryRing own
    signal added()
    signal uploadsWanted()

    component Mark: Pressable {
        id: mark

        property color color

        height: 22
        radius: 11
        Accessible.role: Accessible.Button

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: mark.radius
            color: mark.color
            border { width: 2; color: Theme.scaffoldBackgroundColor }
        }
        Tip { text: mark.Accessible.name }
    }

    StoryProgressRing {
        objectName: "ownStoryProgress"
        anchors.fill: parent
        visible: marks.own.isActive
        value: marks.own.isActive ? marks.own.progress : 0
        color: Theme.sendingStoryColor
        Behavior on value { NumberAnimation { duration: Motion.ms(220); easing: Motion.easeOut } }
    }
    Mark {
        objectName: "addStory"
        anchors { right: parent.right; bottom: parent.bottom; margins: -1 }
        width: 22
        visible: !marks.own.isActive
        color: Theme.addStoryColor
        Accessible.name: Texts.addStory
        onClicked: marks.added()

        Icon {
            anchors.centerIn: parent
            name: "add"
            size: 16
            color: "white"
        }
    }
    Mark {
        objectName: "failedStories"
        anchors { right: parent.right; top: parent.top; margins: -2 }
        width: Math.max(22, count.implicitWidth + 12)
        visible: marks.own.failures !== ""
        color: Theme.failedStoryColor
        Accessible.name: Texts.storyUploads
        onClicked: marks.uploadsWanted()

        Label {
            id: count
            anchors.centerIn: parent
            text: marks.own.failures
            color: "white"
            font { pixelSize: 11; weight: 700 }
        }
    }
}
