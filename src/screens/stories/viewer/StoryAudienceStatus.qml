import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who has seen an own story: the newest faces, or how many there are. It opens the list of all.
Pressable {
    id: status

    required property StoryAudience audience

    objectName: "storyAudienceStatus"
    width: faces.count > 0 ? 20 * (faces.count - 1) + 35 : chip.width
    height: faces.count > 0 ? 35 : chip.height
    radius: height / 2
    isOnDark: true
    Accessible.role: Accessible.Button
    Accessible.name: audience.title
    onClicked: audience.open()

    Repeater {
        id: faces
        model: status.audience.faces

        Rectangle {
            required property int index
            required property storyWatcher record

            objectName: "watcherFace" + record.id
            x: 20 * index
            z: -1 - index
            width: 35
            height: 35
            radius: width / 2
            color: "black"

            StoryFace {
                anchors { centerIn: parent; alignWhenCentered: false }
                size: 32
                name: parent.record.name
                url: parent.record.avatarUrl
            }
        }
    }
    StoryViewCount {
        id: chip
        z: -1
        visible: faces.count === 0
        count: status.audience.viewCount
    }
    Tip { text: Texts.storyViews }
}
