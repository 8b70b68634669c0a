import QtQuick
import Kolta.Ui
import Kolta.Screens

// A film before it becomes a story.
StoryEditorFrame {
    id: screen

    property string path
    property bool isWindowSeen: true

    objectName: "storyFilmEditor"
    isReady: trimmer.isReady
    onOpened: trimmer.open(path)
    onConfirmed: trimmer.confirm(draft)
    stage: Pressable {
        objectName: "storyFilm"
        anchors.fill: parent
        hasVeil: false
        hasFocusRing: false
        pressMeaning: trimmer.isPlaying
        Accessible.role: Accessible.Button
        Accessible.name: Texts.playNewStory
        onClicked: trimmer.togglePlay()

        Item {
            anchors.centerIn: parent
            width: Math.min(parent.width, parent.height * 9 / 16)
            height: width * 16 / 9

            Loader {
                anchors.fill: parent
                active: GraphicsInfo.api === GraphicsInfo.OpenGL
                sourceComponent: VideoSurface { player: trimmer.player }
            }
            Rectangle {
                anchors.fill: parent
                visible: parent.parent.activeFocus && KeyboardFocus.isShown
                color: "transparent"
                border { width: 2; color: Theme.accentColor }
            }
        }
        Rectangle {
            objectName: "storyFilmPaused"
            anchors.centerIn: parent
            width: 72
            height: 72
            radius: 36
            color: Qt.alpha("black", 0.55)
            opacity: trimmer.isPlaying ? 0 : 1
            visible: opacity > 0
            Behavior on opacity { NumberAnimation { duration: Motion.ms(160) } }

            Icon {
                anchors.centerIn: parent
                name: "play_arrow"
                size: 40
                color: "white"
            }
        }
    }
    tools: [
        Label {
            objectName: "storyLength"
            width: parent.width - 14
            bottomPadding: 8
            horizontalAlignment: Text.AlignRight
            text: trimmer.lengthLine
            color: Qt.alpha("white", 0.7)
            font.pixelSize: 12
        },
        StoryTrimSlider {
            width: parent.width
            trimmer: trimmer
        }
    ]
    cover: [
        HoneycombLoader {
            anchors.centerIn: parent
            visible: trimmer.error === ""
            size: 24
            strokeWidth: 3
            colors: ["white", "white"]
        },
        StoryMakingError {
            anchors.fill: parent
            text: trimmer.error
            onCloseWanted: screen.close()
        }
    ]

    StoryTrimmer {
        id: trimmer
        isShown: screen.isOpen && screen.isWindowSeen
        onMade: story => screen.made(story)
    }
}
