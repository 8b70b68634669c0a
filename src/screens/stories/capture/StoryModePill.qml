import QtQuick
import Kolta.Ui

// What the shutter makes: a film or a photo.
Rectangle {
    id: pill

    property bool isVideoMode
    signal chosen(bool isVideoMode)

    component Mode: Pressable {
        property alias text: word.text
        property bool isChosen

        y: 3
        width: 72
        height: 32
        radius: 16
        isOnDark: true
        Accessible.role: Accessible.RadioButton
        Accessible.name: text
        Accessible.checked: isChosen

        Label {
            id: word
            anchors.centerIn: parent
            color: Qt.alpha("white", parent.isChosen ? 1 : 0.6)
            font { pixelSize: 13; weight: 600 }
        }
    }

    width: 150
    height: 38
    radius: 19
    color: Theme.buttonOnPictureColor
    opacity: enabled ? 1 : 0.35

    Rectangle {
        x: pill.isVideoMode ? video.x : photo.x
        y: video.y
        width: video.width
        height: video.height
        radius: video.radius
        color: Qt.alpha("white", 0.2)
        Behavior on x { NumberAnimation { duration: Motion.ms(200); easing: Motion.easeOut } }
    }
    Mode {
        id: video
        objectName: "storyVideoMode"
        x: 3
        text: Texts.storyVideoMode
        isChosen: pill.isVideoMode
        onClicked: pill.chosen(true)
    }
    Mode {
        id: photo
        objectName: "storyPhotoMode"
        x: 75
        text: Texts.photoMode
        isChosen: !pill.isVideoMode
        onClicked: pill.chosen(false)
    }
}
