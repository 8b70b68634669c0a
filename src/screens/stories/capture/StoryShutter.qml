import QtQuick
import Kolta.Ui
import Kolta.Screens

Pressable {
    id: shutter

    required property StoryCapture capture

    objectName: "storyShutter"
    width: 80
    height: 80
    radius: 40
    hasVeil: false
    scale: isPressed ? 0.94 : 1
    Accessible.role: Accessible.Button
    Accessible.name: Texts.shoot
    onClicked: capture.shoot()

    Rectangle {
        anchors.fill: parent
        radius: 40
        color: Qt.alpha("black", 0.2)
        border { width: 4; color: "white" }
    }
    StoryProgressRing {
        anchors.fill: parent
        value: shutter.capture.progress
        strokeWidth: 4
        color: Theme.dangerColor
    }
    Rectangle {
        anchors.centerIn: parent
        width: shutter.capture.isRecording ? 32 : 64
        height: width
        radius: shutter.capture.isRecording ? 8 : 32
        color: shutter.capture.isVideoMode ? Theme.dangerColor : "white"
        Behavior on width { NumberAnimation { duration: Motion.ms(180) } }
        Behavior on radius { NumberAnimation { duration: Motion.ms(180) } }
        Behavior on color { ColorAnimation { duration: Motion.ms(180) } }
    }
}
