import QtQuick
import Kolta.Ui
import Kolta.Screens

// A photo before it becomes a story. It begins in the photo editor.
StoryEditorFrame {
    id: screen

    property string path

    objectName: "storyPhotoPreview"
    onOpened: {
        photo.path = path
        photo.edit()
    }
    onConfirmed: photo.confirm(draft)
    stage: CachedImage {
        objectName: "storyPhoto"
        anchors.fill: parent
        url: photo.path
        kind: "wholeFile"
        fillMode: Image.PreserveAspectFit
        sourceSize: Qt.size(Screen.width, Screen.height)

        MouseArea {
            anchors.fill: parent
            onClicked: photo.edit()
        }
    }
    buttons: StoryRoundButton {
        objectName: "editStoryPhoto"
        width: 40
        height: 40
        icon: "edit"
        iconSize: 20
        label: Texts.editPicture
        onClicked: photo.edit()
    }

    StoryPhoto {
        id: photo
        onAbandoned: screen.close()
        onMade: story => screen.made(story)
    }
}
