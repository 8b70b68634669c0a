import QtQuick
import Kolta.Ui
import Kolta.Screens

// Takes a photo or records a video, over the whole window.
Popup {
    id: screen

    signal taken(cameraResult result)

    objectName: "cameraScreen"
    style: Motion.pageStyle
    fillsWindow: true
    closesOnPressOutside: false
    onOpened: shooting.start()
    onClosed: shooting.leave()

    CameraShooting {
        id: shooting
        isUnseen: screen.isOutOfSight
        onUnavailable: screen.close()
        onShot: shot => preview.show(shot)
    }
    Rectangle {
        x: (1 - screen.shown) * width
        width: parent.width
        height: parent.height
        color: "black"

        HoneycombLoader {
            anchors.centerIn: parent
            visible: !shooting.isReady
            size: 24
            strokeWidth: 3
            colors: ["white", "white"]
        }
        Loader {
            objectName: "cameraPicture"
            anchors.centerIn: parent
            width: Math.min(parent.width, parent.height * shooting.aspect)
            height: width / shooting.aspect
            active: shooting.isReady
            sourceComponent: CameraPicture { camera: shooting.camera }
        }
        CameraButton {
            objectName: "cameraFlash"
            x: 16
            y: 40
            width: 44
            height: 44
            visible: shooting.hasFlash
            icon: shooting.flashIcon
            color: shooting.isFlashOff ? "white" : Theme.declinedCallColor
            label: Texts.flash
            onClicked: shooting.cycleFlash()
        }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 46
            width: time.width + 24
            height: 32
            visible: shooting.isRecording
            radius: 12
            color: Theme.dangerColor

            Text {
                id: time
                objectName: "recordingTime"
                anchors.centerIn: parent
                text: shooting.time
                color: "white"
                font { pixelSize: 14; weight: 600 }
            }
        }
        Column {
            anchors { horizontalCenter: parent.horizontalCenter; bottom: controls.top; bottomMargin: 20 }
            visible: !shooting.isRecording
            spacing: 16

            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 4

                Repeater {
                    model: shooting.zoomLevels
                    Pressable {
                        required property zoomLevel modelData
                        readonly property bool isActive: Math.abs(modelData.level - shooting.zoom) < 0.1

                        objectName: "zoom" + modelData.label
                        width: 40
                        height: 40
                        radius: 20
                        Accessible.role: Accessible.Button
                        Accessible.name: label.text
                        onClicked: shooting.zoomTo(modelData.level)

                        Rectangle {
                            z: -1
                            anchors.fill: parent
                            radius: 20
                            color: parent.isActive ? Qt.alpha("white", 0.3) : Qt.alpha("black", 0.3)
                        }
                        Text {
                            id: label
                            anchors.centerIn: parent
                            text: parent.modelData.label + "x"
                            color: parent.isActive ? Theme.declinedCallColor : "white"
                            font { pixelSize: 13; weight: parent.isActive ? 700 : 400 }
                        }
                    }
                }
            }
            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 24

                component Mode: Pressable {
                    property string text
                    property bool isActive

                    width: word.implicitWidth
                    height: 28
                    radius: 6
                    hasVeil: false
                    Accessible.role: Accessible.RadioButton
                    Accessible.name: text

                    Text {
                        id: word
                        anchors.centerIn: parent
                        text: parent.text
                        color: Qt.alpha("white", parent.isActive ? 1 : 0.54)
                        font { pixelSize: 14; weight: parent.isActive ? 700 : 400 }
                    }
                }
                Mode {
                    objectName: "videoMode"
                    text: Texts.videoMode
                    isActive: shooting.isVideoMode
                    onClicked: shooting.isVideoMode = true
                }
                Mode {
                    objectName: "photoMode"
                    text: Texts.photoMode
                    isActive: !shooting.isVideoMode
                    onClicked: shooting.isVideoMode = false
                }
            }
        }
        Item {
            id: controls
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 24 }
            width: Math.min(parent.width, 420)
            height: 72

            CameraButton {
                objectName: "closeCamera"
                anchors { left: parent.left; leftMargin: 32; verticalCenter: parent.verticalCenter }
                width: 48
                height: 48
                icon: "close"
                label: Texts.cancel
                onClicked: screen.close()
            }
            Pressable {
                objectName: "shutter"
                anchors.centerIn: parent
                width: 72
                height: 72
                radius: 36
                hasVeil: false
                scale: isPressed ? 0.94 : 1
                Accessible.role: Accessible.Button
                Accessible.name: Texts.shoot
                onClicked: shooting.shoot()

                Rectangle {
                    anchors.fill: parent
                    radius: 36
                    color: "transparent"
                    border { width: 4; color: "white" }
                }
                Rectangle {
                    anchors.centerIn: parent
                    width: shooting.isRecording ? 28 : shooting.isVideoMode ? 52 : 64
                    height: width
                    radius: shooting.isRecording ? 6 : width / 2
                    color: shooting.isVideoMode ? Theme.dangerColor : "white"
                }
            }
            CameraButton {
                objectName: "turnCamera"
                anchors { right: parent.right; rightMargin: 32; verticalCenter: parent.verticalCenter }
                width: 48
                height: 48
                enabled: shooting.canTurn
                icon: "cameraswitch"
                label: Texts.otherCamera
                onClicked: shooting.turn()
            }
        }
    }
    PopupLoader {
        id: preview

        property cameraShot shot

        function show(shot) {
            preview.shot = shot
            open()
        }

        sourceComponent: CameraPreviewPage {
            shot: preview.shot
            onSent: result => {
                screen.taken(result)
                screen.close()
            }
        }
    }
}
