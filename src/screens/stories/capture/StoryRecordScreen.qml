import QtQuick
import Kolta.Ui
import Kolta.Screens

// Where a story begins: the camera over the whole window, and from there the editors.
Popup {
    id: screen

    readonly property bool isSeen: isOpen && !isOutOfSight && !isBehindStories && !capture.isLocked
    readonly property bool isBehindStories: {       // from a notification; the editor is its own
        const layer = Array.from(parent?.children ?? [])
        return layer.slice(layer.indexOf(screen) + 1).some(other => other?.isOpen === true && other.fillsWindow === true && other !== editor.item)
    }
    signal made(var story)

    objectName: "storyCapture"
    style: Motion.sheetStyle
    fillsWindow: true
    closesOnPressOutside: false
    closesOnEscape: !capture.isRecording
    onClosed: capture.leave()
    Keys.onPressed: event => {
        const factor = { [Qt.Key_Plus]: 1.1, [Qt.Key_Equal]: 1.1, [Qt.Key_Minus]: 1 / 1.1 }[event.key]
        if (factor)
            capture.zoomTo(capture.zoom * factor)
    }

    StoryCapture {
        id: capture
        isShown: screen.isSeen
        onEditorWanted: (path, isVideo) => {
            editor.path = path
            editor.sourceComponent = isVideo ? filmEditor : photoEditor
            Qt.callLater(editor.open)       // once the picker has given the keyboard back
        }
    }
    Rectangle {
        y: (1 - screen.shown) * height
        width: parent.width
        height: parent.height
        color: "black"

        FocusScope {
            anchors.fill: parent
            enabled: !failure.visible
            focus: enabled

            StoryCameraView {
                anchors.fill: parent
                capture: capture
            }
            StoryRoundButton {
                objectName: "storyFlash"
                x: 16
                y: 40
                enabled: capture.isBackCamera
                icon: capture.flashIcon
                label: Texts.flash
                onClicked: capture.cycleFlash()
            }
            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 46
                width: time.x + time.implicitWidth + 12
                height: 32
                radius: 16
                visible: capture.isRecording
                color: Theme.buttonOnPictureColor

                Rectangle {
                    x: 12
                    anchors.verticalCenter: parent.verticalCenter
                    width: 8
                    height: 8
                    radius: 4
                    color: Theme.dangerColor
                }
                Label {
                    id: time
                    objectName: "storyRecordingTime"
                    x: 28
                    anchors.verticalCenter: parent.verticalCenter
                    text: capture.time
                    color: "white"
                    font { pixelSize: 14; weight: 600 }
                }
            }
            StoryRoundButton {
                objectName: "closeStoryCapture"
                x: parent.width - width - 16
                y: 40
                icon: "close"
                label: Texts.closeStoryMaking
                onClicked: if (!capture.isRecording) screen.close()
            }
            StoryShutter {
                anchors { horizontalCenter: parent.horizontalCenter; bottom: choices.top; bottomMargin: 16 }
                focus: true
                capture: capture
            }
            Item {
                id: choices
                anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 20 }
                width: Math.min(parent.width - 32, 400)
                height: 55

                StoryRoundButton {
                    objectName: "storyGallery"
                    width: 55
                    height: 55
                    enabled: !capture.isRecording
                    icon: newest.status === Image.Ready ? "" : "photo_library"
                    label: Texts.storyFromGallery
                    onClicked: capture.pick()

                    CachedImage {
                        id: newest
                        z: -1
                        anchors.fill: parent
                        url: capture.galleryThumb
                        kind: "file"
                        roundness: 1
                        sourceSize: Qt.size(120, 120)
                    }
                }
                StoryModePill {
                    anchors.centerIn: parent
                    enabled: !capture.isRecording
                    isVideoMode: capture.isVideoMode
                    onChosen: isVideoMode => capture.isVideoMode = isVideoMode
                }
                StoryRoundButton {
                    objectName: "flipStoryCamera"
                    anchors.right: parent.right
                    width: 55
                    height: 55
                    enabled: capture.canFlip
                    icon: "cameraswitch"
                    label: Texts.otherCamera
                    onClicked: capture.flip()
                }
            }
        }
        StoryMakingError {
            id: failure
            anchors.fill: parent
            focus: visible
            text: capture.error
            onCloseWanted: screen.close()

            Button {                        // many a desk has no camera
                objectName: "storyFromGallery"
                focus: true
                icon: "photo_library"
                text: Texts.storyFromGallery
                color: Theme.accentColor
                textColor: Theme.onAccentColor
                onClicked: capture.pick()
            }
        }
    }
    PopupLoader {
        id: editor

        property string path

        onActiveChanged: if (!active) capture.comeBack()
    }
    Connections {
        target: editor.item
        function onMade(story) {
            screen.made(story)
            capture.leave()
            editor.item.close()
            screen.close()
        }
    }
    Component {
        id: filmEditor
        StoryEditScreen {
            path: editor.path
            isWindowSeen: screen.isSeen
        }
    }
    Component {
        id: photoEditor
        StoryPhotoPreviewScreen { path: editor.path }
    }
}
