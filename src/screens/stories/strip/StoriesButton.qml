import QtQuick
import Kolta.Ui
import Kolta.Screens

// Opens the strip where the pile has no room or nobody to show, and closes it.
IconButton {
    id: button

    required property HomeStories stories
    readonly property bool showsRing: newest.count > 0 && !stories.isOpen

    objectName: "storiesButton"
    width: 32
    height: 32
    icon: showsRing ? "" : stories.isOpen ? "expand_less" : "motion_photos_on"
    iconSize: 21
    color: stories.own.failures !== "" && !stories.isOpen ? Theme.failedStoryColor : Theme.textSecondaryColor
    label: stories.isOpen ? Texts.hideStories : Texts.showStories
    onClicked: stories.isOpen = !stories.isOpen

    StoryPile {
        id: newest
        z: -1
        visible: button.showsRing
        enabled: false
        stories: button.stories
        most: 1
    }
}
