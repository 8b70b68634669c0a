import QtQuick
import Kolta.Ui
import Kolta.Screens

// The rings of those who have the newest stories, one over the other.
Pressable {
    id: pile

    required property HomeStories stories
    property int most: 4
    readonly property int count: Math.min(rings.count, most)

    width: count === 0 ? 0 : (count - 1) * 18 + 32
    height: count === 0 ? 0 : 32
    radius: 16
    Accessible.role: Accessible.Button
    Accessible.name: Texts.showStories

    Repeater {
        id: rings
        model: pile.stories.pile

        Rectangle {
            required property int index
            required property storyStripItem record

            x: 18 * index
            z: -1 - index
            width: 32
            height: 32
            radius: 16
            visible: index < pile.most
            color: Theme.scaffoldBackgroundColor

            StripRing {
                anchors.centerIn: parent
                size: 30
                person: parent.record
            }
        }
    }
    Tip { text: Texts.showStories }
}
