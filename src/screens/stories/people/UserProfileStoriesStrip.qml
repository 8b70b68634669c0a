import QtQuick
import Kolta.Ui
import Kolta.Screens

// A person's stories on their card, the newest first. It takes no place until there are some.
Item {
    id: strip

    property alias userId: stories.userId

    objectName: "profileStories"
    implicitHeight: list.count > 0 ? 12 + list.height + 4 : 0
    visible: list.count > 0

    ProfileStories {
        id: stories
    }
    ListView {
        id: list

        function enter(index) {
            currentIndex = Math.max(0, Math.min(index, count - 1))
            currentItem.forceActiveFocus()
        }

        y: 12
        width: parent.width
        height: 120
        leftMargin: 16
        rightMargin: 16
        spacing: 8
        orientation: ListView.Horizontal
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        highlightMoveDuration: 0
        model: stories.tiles
        delegate: Item {
            id: tile

            required property int index
            required property profileStoryTile record

            width: 80
            height: 120
            onActiveFocusChanged: if (activeFocus) button.forceActiveFocus()

            Rectangle {
                anchors.fill: parent
                radius: 12
                color: Theme.cardColor
            }
            Icon {
                anchors.centerIn: parent
                visible: picture.status === Image.Null || picture.status === Image.Error
                name: tile.record.isVideo ? "videocam" : "image"
                color: Qt.alpha(Theme.textSecondaryColor, 0.6)
            }
            RoundedImage {
                id: picture
                anchors.fill: parent
                radius: 12
                url: tile.record.thumbnailUrl
                sourceSize: Qt.size(width, height)
            }
            Rectangle {
                objectName: "expiredStory" + tile.record.id
                anchors.fill: parent
                visible: tile.record.hasExpired
                radius: 12
                color: Qt.alpha("black", 0.35)
            }
            Rectangle {
                anchors { left: parent.left; bottom: parent.bottom; margins: 5 }
                visible: tile.record.isVideo
                width: 18
                height: 18
                radius: 9
                color: views.color

                Icon {
                    anchors.centerIn: parent
                    name: "play_arrow"
                    size: 14
                    color: "white"
                }
            }
            StoryViewCount {
                id: views
                anchors { right: parent.right; bottom: parent.bottom; margins: 5 }
                visible: count > 0
                isSmall: true
                count: tile.record.viewCount
            }
            Pressable {
                id: button
                objectName: "profileStory" + tile.record.id
                anchors.fill: parent
                radius: 12
                isOnDark: true
                Accessible.role: Accessible.Button
                Accessible.name: Texts.watchStoriesOfPerson
                onClicked: stories.open(tile.index)
                Keys.onLeftPressed: list.enter(tile.index - 1)
                Keys.onRightPressed: list.enter(tile.index + 1)
            }
        }
    }
}
