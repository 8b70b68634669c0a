import QtQuick
import Kolta.Ui
import Kolta.Screens

// Records a round video over the whole chat.
FocusScope {
    id: overlay

    property alias chatId: recorder.chatId
    property alias startsAtOnce: recorder.startsAtOnce
    property alias backdrop: frost.backdrop
    readonly property real diameter: Math.min(Math.max(280, Math.min(0.9 * width, 420)), width - 24, height - 160)
    signal sent(string path, int seconds)
    signal closed()

    objectName: "honeycombRecorder"
    focus: true
    Keys.onEscapePressed: recorder.cancel()
    Keys.onSpacePressed: event => { if (!event.isAutoRepeat) recorder.tap() }       // held, it would begin and pause by turns
    Keys.onReturnPressed: event => { if (!event.isAutoRepeat) recorder.send() }
    Keys.onEnterPressed: event => { if (!event.isAutoRepeat) recorder.send() }

    HoneycombRecorder {
        id: recorder
        isUnseen: !overlay.visible || KeyboardFocus.cover !== null || Attendance.isBehindLock
                  || [Window.Hidden, Window.Minimized].includes(overlay.Window.visibility)
        onSent: (path, seconds) => overlay.sent(path, seconds)
        onClosed: overlay.closed()
    }
    LiteBlur {
        id: frost
        anchors.fill: parent
        Rectangle {
            anchors.fill: parent
            color: Qt.alpha("black", 0.55)
        }
    }
    PointerShield { anchors.fill: parent }

    // The picture
    Item {
        id: circle
        readonly property real space: overlay.height - bar.height - height
        anchors.horizontalCenter: parent.horizontalCenter
        y: space * 0.625
        width: overlay.diameter
        height: overlay.diameter

        Rectangle {
            anchors.fill: parent
            radius: width / 2
            color: Theme.cardColor
        }
        Loader {
            anchors.fill: parent
            active: recorder.isReady
            sourceComponent: RoundedClip {
                radius: width / 2
                CameraPicture {
                    anchors.fill: parent
                    camera: recorder.camera
                }
            }
        }
        HexagonProgressPainter {
            anchors.fill: parent
            progress: recorder.progress
            color: "white"
            trackColor: Qt.alpha("white", 0.2)
        }
        PinchHandler {
            property real before: 1
            target: null
            onActiveChanged: if (active) before = recorder.zoom
            onActiveScaleChanged: recorder.zoomTo(before * activeScale)
        }
    }
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 14
        visible: recorder.isRecording
        width: time.width + 20
        height: time.height + 8
        radius: 4
        color: Theme.alertColor
        Text {
            id: time
            objectName: "roundVideoTime"
            anchors.centerIn: parent
            text: recorder.time
            color: "white"
            font.pixelSize: 17
        }
    }
    IconButton {
        objectName: "closeRecorder"
        x: 8
        y: 8
        visible: !recorder.isHeld
        icon: "close"
        iconSize: 30
        color: "white"
        label: Texts.cancel
        onClicked: recorder.cancel()
    }

    // Beside it
    component RoundTool: Pressable {
        property string icon
        property real iconSize
        property bool isActive: false
        radius: width / 2
        Accessible.role: Accessible.Button
        Rectangle {
            z: -1
            anchors.fill: parent
            radius: width / 2
            color: parent.isActive ? Qt.alpha("white", 0.92) : Qt.alpha("black", 0.35)
            Behavior on color { ColorAnimation { duration: Motion.ms(160) } }
        }
        Icon {
            anchors.centerIn: parent
            name: parent.icon
            size: parent.iconSize
            color: parent.isActive ? "black" : "white"
        }
    }
    Column {
        anchors { left: parent.left; leftMargin: 14; bottom: bar.top; bottomMargin: 14 }
        spacing: 12
        RoundTool {
            objectName: "recorderTorch"
            visible: opacity > 0
            opacity: recorder.hasTorch ? 1 : 0
            scale: opacity
            width: 48
            height: 48
            icon: recorder.isTorchOn ? "flash_on" : "flash_off"
            iconSize: 24
            isActive: recorder.isTorchOn
            Accessible.name: Texts.flash
            onClicked: recorder.toggleTorch()
            Behavior on opacity { NumberAnimation { duration: Motion.ms(180); easing.type: recorder.hasTorch ? Easing.OutCubic : Easing.InCubic } }
        }
        RoundTool {
            objectName: "recorderTurn"
            visible: recorder.canTurn
            width: 60
            height: 60
            icon: "flip_camera_android"
            iconSize: 30
            Accessible.name: Texts.otherCamera
            onClicked: recorder.turn()
        }
    }
    Rectangle {
        anchors { right: parent.right; rightMargin: 14; bottom: bar.top; bottomMargin: 84 }
        visible: recorder.isHeld
        width: 40
        height: 76
        radius: 20
        color: recorder.hintsLock ? Theme.accentColor : Qt.alpha("white", 0.06)
        border { width: recorder.hintsLock ? 0 : 1; color: Qt.alpha("white", 0.12) }
        Behavior on color { ColorAnimation { duration: Motion.ms(140) } }
        Column {
            anchors.centerIn: parent
            spacing: 8
            Icon {
                name: recorder.hintsLock ? "lock" : "lock_open"
                size: 20
                color: recorder.hintsLock ? Theme.onAccentColor : Qt.alpha("white", 0.8)
            }
            Icon {
                name: "keyboard_arrow_up"
                size: 20
                color: recorder.hintsLock ? Theme.onAccentColor : Qt.alpha("white", 0.5)
            }
        }
    }

    // Below it
    Rectangle {
        id: bar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: 64
        color: Theme.nightColor

        Text {
            anchors { right: parent.right; rightMargin: 108; verticalCenter: parent.verticalCenter }
            visible: recorder.isHeld
            text: Texts.slideToCancelVideo
            color: recorder.hintsCancel ? Theme.alertColor : Qt.alpha("white", 0.6)
            font.pixelSize: 16
            Behavior on color { ColorAnimation { duration: Motion.ms(120) } }
        }
        IconButton {
            objectName: "dropRecording"
            x: 28
            anchors.verticalCenter: parent.verticalCenter
            visible: !recorder.isHeld
            enabled: recorder.isRecording
            icon: "delete"
            iconSize: 28
            color: Qt.alpha("white", enabled ? 0.9 : 0.35)
            label: Texts.delete
            onClicked: recorder.cancel()
        }
        Rectangle {
            id: ring
            anchors.centerIn: parent
            width: 46
            height: 46
            radius: 23
            opacity: recorder.isHeld ? 0 : 1        // the press goes on in it
            color: "transparent"
            border { width: 2.5; color: Theme.alertColor }

            Rectangle {
                anchors.centerIn: parent
                visible: !recorder.isRecording || recorder.isPaused
                width: 18
                height: 18
                radius: 9
                color: Theme.alertColor
            }
            Icon {
                anchors.centerIn: parent
                visible: recorder.isRecording && !recorder.isPaused
                name: "pause"
                size: 22
                color: Theme.alertColor
            }
            MouseArea {
                property point start
                property bool isHolding: false

                objectName: "recordRing"
                anchors.fill: parent
                pressAndHoldInterval: 500
                preventStealing: true
                cursorShape: Qt.PointingHandCursor
                onPressed: mouse => {
                    start = Qt.point(mouse.x, mouse.y)
                    isHolding = false
                }
                onPressAndHold: mouse => {
                    isHolding = !recorder.isRecording
                    mouse.accepted = isHolding      // else it is a slow click
                    if (isHolding)
                        recorder.press()
                }
                onPositionChanged: mouse => { if (isHolding) recorder.slideTo(mouse.x - start.x, mouse.y - start.y) }
                onReleased: if (isHolding) recorder.release()
                onCanceled: if (isHolding) recorder.release()
                onClicked: if (!isHolding) recorder.tap()
            }
        }
    }
    Item {
        id: floating

        component Return: Behavior {            // once nobody holds it
            enabled: !recorder.isHeld
            NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint }
        }
        property real aside: Math.max(-110, Math.min(0.5 * recorder.slide.x, 16))
        property real below: Math.max(-90, Math.min(0.5 * recorder.slide.y, 12))
        Return on aside {}
        Return on below {}
        property real pulse: 0
        readonly property real beat: recorder.isHeld ? pulse : 0

        anchors { right: parent.right; rightMargin: 12 - aside; bottom: parent.bottom; bottomMargin: 4 - below }
        width: 86
        height: 86
        visible: recorder.isRecording

        SequentialAnimation on pulse {
            running: recorder.isHeld
            loops: Animation.Infinite
            NumberAnimation { from: 0; to: 1; duration: 950; easing.type: Easing.InOutQuad }
            NumberAnimation { from: 1; to: 0; duration: 950; easing.type: Easing.InOutQuad }
        }
        Rectangle {
            anchors.fill: parent
            radius: width / 2
            visible: recorder.isHeld
            scale: 1 + 0.32 * floating.beat
            color: Qt.alpha(Theme.accentColor, 0.22 * (1 - floating.beat) + 0.06)
        }
        Pressable {
            objectName: "sendRoundVideo"
            anchors.fill: parent
            enabled: !recorder.isHeld
            radius: width / 2
            scale: 1 + 0.07 * floating.beat
            Accessible.role: Accessible.Button
            Accessible.name: Texts.send
            onClicked: recorder.send()

            RoundedBox {
                z: -1
                anchors.fill: parent
                radius: width / 2
                color: Theme.accentColor
                shadowColor: Qt.alpha(Theme.accentColor, 0.45)
                shadowBlur: 24
            }
            Icon {
                anchors.centerIn: parent
                name: recorder.isHeld ? "videocam" : "arrow_upward"
                size: 36
                color: Theme.signOnButtonColor
            }
        }
    }
    Rectangle {
        anchors.fill: parent
        visible: recorder.isFinishing
        color: Qt.alpha("black", 0.54)
        PointerShield { anchors.fill: parent }
        Column {
            anchors.centerIn: parent
            spacing: 12
            HoneycombLoader {
                anchors.horizontalCenter: parent.horizontalCenter
                size: 24
                colors: [Theme.accentColor, Theme.accentColor]
            }
            Text {
                text: Texts.recording
                color: "white"
                font.pixelSize: 14
            }
        }
    }
}
