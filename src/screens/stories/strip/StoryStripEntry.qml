import QtQuick
import Kolta.Ui
import Kolta.Screens

Pressable {
    id: entry

    required property HomeStories stories
    required property int index
    required property storyStripItem record
    readonly property bool hasFailed: record.isOwn && stories.own.hasFailed
    signal uploadsWanted()

    objectName: record.isOwn ? "ownStoryRing" : "storyRing" + record.id
    width: 88
    height: 96
    radius: 10
    hasFocusRing: false
    acceptedButtons: record.isOwn ? Qt.LeftButton | Qt.RightButton : Qt.LeftButton
    Accessible.role: Accessible.Button
    Accessible.name: name.text
    onClicked: record.isOwn ? stories.watchOwn() : stories.watch(record.id)
    canBeHeld: record.isOwn
    onHeld: uploadsWanted()
    onRightClicked: uploadsWanted()
    Keys.onMenuPressed: if (record.isOwn) uploadsWanted()

    StripRing {
        id: ring
        x: 13
        y: 6
        person: entry.record
        segments: entry.record.isOwn ? entry.stories.own.segments : entry.record.segments
        hasFailed: entry.record.isOwn && entry.stories.own.failures !== ""
    }
    Loader {
        anchors.fill: ring
        active: entry.record.isOwn
        sourceComponent: OwnStoryMarks {
            own: entry.stories.own
            onAdded: entry.stories.newStoryWanted()
            onUploadsWanted: entry.uploadsWanted()
        }
    }
    RichText {
        id: name
        objectName: "storyRingName"
        anchors.horizontalCenter: parent.horizontalCenter
        y: 73
        width: Math.min(implicitWidth, 80)
        text: entry.hasFailed ? Texts.ownStoryIsRetried : entry.record.isOwn ? Texts.ownStory : entry.record.name
        color: entry.hasFailed ? Theme.failedStoryColor : Theme.foregroundColor
        font.pixelSize: 12
        maximumLineCount: 1
    }
}
