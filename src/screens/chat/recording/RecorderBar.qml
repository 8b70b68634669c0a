import QtQuick
import Kolta.Ui
import Kolta.Screens

// In place of the composer: the voice message that is being recorded, or was and is not sent yet.
FocusScope {
    id: bar

    required property VoiceRecorder recorder
    required property Composer composer     // its banner moves here: the voice message is the answer then
    required property bool hasKeyboard      // its chat; else a key for what lies over that would send
    readonly property bool isPreviewing: recorder.isPreviewing
    readonly property bool hasWave: recorder.levels.length > 0
    readonly property bool isAnswer: composer.answerBanner.isShown
    readonly property real settledHeight: Math.max(60, 58 + (hasWave ? wave.height + 8 : 0)) + (isAnswer ? 44 : 0)
    readonly property color textColor: Theme.soundBarColor

    objectName: "recorderBar"
    implicitHeight: settledHeight - (isAnswer ? 44 : 0) + banner.height
    Keys.onEscapePressed: event => {
        event.accepted = !isPreviewing
        recorder.preview()
    }

    // What the bar waits for. Until then a key that holds the microphone needs the keyboard.
    readonly property Item main: isPreviewing ? send : recorder.isLocked ? stop : null
    property bool isNew: true               // what waited in its chat isn't sent by a key that was meant for something else
    onMainChanged: {
        if (main !== null && !isNew && hasKeyboard)
            main.forceActiveFocus()
    }
    Component.onCompleted: {
        isNew = false
        if (!KeyboardFocus.isShown && !isPreviewing)
            forceActiveFocus()
    }

    PointerShield { anchors.fill: parent }
    RoundedBox {
        anchors.fill: parent
        radius: 22
        color: Theme.cardColor
        borderWidth: 1
        borderColor: bar.isPreviewing ? Qt.alpha(Theme.soundColor, 0.25) : Qt.alpha(Theme.dangerColor, 0.4)
        shadowColor: bar.isPreviewing ? "transparent" : Qt.alpha(Theme.dangerColor, 0.12)
        shadowBlur: 12
    }

    Connections {
        target: bar.composer
        function onFocusWanted() {
            if (bar.main !== null)
                bar.main.forceActiveFocus()
        }
    }
    Item {
        id: banner
        width: parent.width
        height: bar.isAnswer ? 44 : 0
        clip: true
        Behavior on height { NumberAnimation { duration: Motion.ms(220); easing.type: Easing.OutQuint } }

        ComposerBannerRow {
            objectName: "recordedAnswer"
            width: parent.width
            visible: bar.isAnswer
            banner: bar.composer.answerBanner
            onClosed: bar.composer.cancelReply()
        }
    }

    component Knob: IconButton {
        property color fill

        anchors.verticalCenter: parent.verticalCenter
        implicitWidth: 42
        implicitHeight: 42
        iconSize: 22
        Rectangle {
            z: -1
            anchors.fill: parent
            radius: width / 2
            color: parent.fill
        }
    }
    Item {
        id: line
        anchors { left: parent.left; right: parent.right; top: banner.bottom; leftMargin: 10; rightMargin: 9; topMargin: 9 }
        height: 42

        Knob {
            id: trash
            objectName: "deleteRecording"
            width: 40
            height: 40
            icon: "delete"
            color: Theme.dangerColor
            fill: Qt.alpha(Theme.dangerColor, 0.12)
            label: Texts.delete
            onClicked: bar.recorder.cancel()
        }
        Item {
            id: running
            anchors { left: trash.right; leftMargin: 12; right: parent.right; top: parent.top; bottom: parent.bottom }
            visible: !bar.isPreviewing

            Rectangle {
                id: dot
                anchors.verticalCenter: parent.verticalCenter
                width: 10
                height: 10
                radius: 5
                color: Theme.dangerColor
                SequentialAnimation on opacity {
                    running: running.visible
                    loops: Animation.Infinite
                    NumberAnimation { from: 0.5; to: 1; duration: 800 }
                    NumberAnimation { from: 1; to: 0.5; duration: 800 }
                }
            }
            Label {
                id: time
                objectName: "recordedTime"
                anchors { left: dot.right; leftMargin: 8; verticalCenter: parent.verticalCenter }
                width: Math.ceil(widest.advanceWidth)
                text: bar.recorder.isRunning ? Durations.recorded(bar.recorder.seconds) : Texts.preparingToRecord
                font { pixelSize: 16; weight: 600 }
                TextMetrics {               // what stands beside it keeps its place
                    id: widest
                    font: time.font
                    text: time.text.replace(/\d/g, "0")
                }
            }
            Label {
                objectName: "recordingHint"
                anchors { left: time.right; leftMargin: 4; right: lock.left; rightMargin: 4; verticalCenter: parent.verticalCenter }
                visible: !bar.recorder.isLocked
                text: bar.recorder.isNearLock ? Texts.releaseToGoOn : Texts.slideToCancel
                color: bar.recorder.isNearCancel ? Theme.dangerColor : Theme.textSecondaryColor
                opacity: bar.recorder.isNearCancel ? 1 : 0.6
                font.pixelSize: 13
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                maximumLineCount: 2
                Behavior on opacity { NumberAnimation { duration: Motion.ms(120) } }
                Behavior on color { ColorAnimation { duration: Motion.ms(120) } }
            }
            Rectangle {
                id: lock
                anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                visible: !bar.recorder.isLocked
                width: 42
                height: 42
                radius: 21
                color: bar.recorder.isNearLock ? Theme.accentColor : Theme.selectedColor
                Behavior on color { ColorAnimation { duration: Motion.ms(120) } }
                Icon {
                    anchors.centerIn: parent
                    name: bar.recorder.isNearLock ? "lock" : "lock_open"
                    size: 20
                    color: bar.recorder.isNearLock ? Theme.onAccentColor : Theme.composerIconColor
                }
            }
            Knob {
                id: stop
                objectName: "stopRecording"
                anchors.right: parent.right
                visible: bar.recorder.isLocked
                icon: "stop"
                color: "white"
                fill: Theme.dangerColor
                label: Texts.stopRecording
                onClicked: bar.recorder.preview()
            }
        }
        Item {
            anchors { left: trash.right; leftMargin: 6; right: parent.right; top: parent.top; bottom: parent.bottom }
            visible: bar.isPreviewing

            SoundButton {
                id: play
                objectName: "playRecording"
                anchors.verticalCenter: parent.verticalCenter
                width: 40
                height: 40
                isPlaying: bar.recorder.isPlaying
                onClicked: bar.recorder.togglePlayback()
            }
            Label {
                objectName: "previewTime"
                anchors { left: play.right; leftMargin: 8; verticalCenter: parent.verticalCenter }
                text: Durations.minutes(bar.recorder.position) + " / " + Durations.recorded(bar.recorder.seconds)
                color: Theme.textSecondaryColor
                font.pixelSize: 11
            }
            Knob {
                id: send
                objectName: "sendRecording"
                anchors.right: parent.right
                icon: "arrow_upward"
                color: Theme.onAccentColor
                fill: Theme.accentColor
                label: Texts.send
                onClicked: bar.recorder.send()
            }
        }
    }
    LevelBars {
        id: wave
        objectName: "recordedWave"
        anchors { horizontalCenter: parent.horizontalCenter; top: line.bottom; topMargin: 5 }
        width: Math.min(implicitWidth, bar.width - 32)          // a press on a bar plays from there
        height: bar.isPreviewing ? 32 : 28
        visible: bar.hasWave
        levels: bar.recorder.levels
        progress: bar.isPreviewing ? bar.recorder.progress : 1
        playedColor: bar.isPreviewing ? bar.textColor : Qt.alpha(Theme.dangerColor, 0.5)
        color: Qt.alpha(bar.textColor, 0.15)
        activeFocusOnTab: bar.isPreviewing
        Accessible.role: Accessible.Slider
        Accessible.name: Texts.soundPosition
        Keys.onLeftPressed: bar.recorder.seek(progress - 0.05)
        Keys.onRightPressed: bar.recorder.seek(progress + 0.05)

        MouseArea {
            anchors.fill: parent
            enabled: bar.isPreviewing
            preventStealing: true
            cursorShape: Qt.PointingHandCursor
            onPressed: mouse => bar.recorder.seek(mouse.x / width)
            onPositionChanged: mouse => bar.recorder.seek(mouse.x / width)
        }
        FocusRing { radius: 4 }
    }
}
