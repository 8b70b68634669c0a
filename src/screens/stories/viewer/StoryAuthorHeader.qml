import QtQuick
import Kolta.Ui
import Kolta.Screens

// Whose story it is, and how old.
Pressable {
    id: header

    property storyLook look
    readonly property alias avatar: avatar

    objectName: "storyAuthor"
    width: lines.x + lines.width + 14
    height: 38
    radius: height / 2
    isOnDark: true
    Accessible.role: Accessible.Button
    Accessible.name: look.authorName

    Rectangle {
        anchors.fill: parent
        z: -1
        radius: header.radius
        color: Qt.alpha("black", 0.45)
    }
    StoryFace {
        id: avatar
        x: 4
        y: 4
        size: 30
        name: header.look.authorName
        url: header.look.authorAvatarUrl
    }
    Column {
        id: lines
        x: 42
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(160, Math.ceil(Math.max(name.implicitWidth, age.implicitWidth)))

        RichText {
            id: name
            objectName: "storyAuthorName"
            width: parent.width
            text: header.look.authorName
            color: "white"
            font { pixelSize: 13; weight: 600 }
            maximumLineCount: 1
        }
        Label {
            id: age
            objectName: "storyAge"
            width: parent.width
            visible: text !== ""
            text: header.look.postedAgo
            color: Qt.alpha("white", 0.75)
            font.pixelSize: 11
        }
    }
}
