import QtQuick
import Kolta.Ui
import Kolta.Screens

// A call from the moment it is placed or accepted. Over the other side's video the controls hide when they aren't used.
CallFrame {
    id: screen

    readonly property bool hasVideo: CurrentCall.hasPeerVideo
    property bool controlsVisible: true
    property real controlsOpacity: controlsVisible ? 1 : 0

    function showControls() {
        controlsVisible = true
        if (hasVideo)
            autoHide.restart()
        else
            autoHide.stop()
    }

    objectName: "callScreen"
    Component.onCompleted: showControls()
    onHasVideoChanged: showControls()
    Keys.onPressed: showControls()

    Behavior on controlsOpacity { NumberAnimation { duration: Motion.ms(220) } }
    Timer {
        id: autoHide
        interval: 5000
        onTriggered: screen.controlsVisible = false
    }
    Connections {                           // Tab leads to nothing that can't be seen
        target: screen.Window.window
        enabled: KeyboardFocus.isShown
        function onActiveFocusItemChanged() { screen.showControls() }
    }

    CallBackdrop {
        anchors.fill: parent
        visible: !screen.hasVideo
        avatarUrl: CurrentCall.peerAvatarUrl
    }
    Loader {
        anchors.fill: parent
        active: screen.hasVideo
        source: "CallPeerVideo.qml"
    }
    CallPortrait {
        id: portrait
        anchors { fill: parent; topMargin: screen.safeTop; bottomMargin: 150 }
        visible: !screen.hasVideo
        avatarSize: 132
        ringing: CurrentCall.ringsThere
        speaking: CurrentCall.isPeerSpeaking
        subtitle: CurrentCall.label
        icon: CurrentCall.isActive ? "" : CurrentCall.isVideo ? "videocam" : "call"
        tabular: CurrentCall.isActive

        CallHints {}
    }
    CallVideoHeader {
        anchors.fill: parent
        visible: screen.hasVideo && opacity > 0
        opacity: screen.controlsOpacity
        safeTop: screen.safeTop
    }
    MouseArea {
        property bool pressMeaning: screen.controlsVisible
        z: screen.controlsVisible ? 0 : 1   // over the buttons while they are hidden
        anchors.fill: parent
        enabled: screen.hasVideo
        onClicked: {
            if (screen.controlsVisible)
                screen.controlsVisible = false
            else
                screen.showControls()
        }
    }
    CallOwnPreview {
        z: screen.controlsVisible ? 0 : 2
        visible: CurrentCall.hasOwnVideo
        safeTop: screen.safeTop
        keptFree: screen.hasVideo ? 0 : portrait.faceSize + 24
        isRaised: screen.hasVideo && screen.controlsVisible
    }
    CallControlsRow {
        objectName: "callControls"
        y: parent.height - height - 28
        maxWidth: 440
        opacity: screen.controlsOpacity

        CallControlButton {
            name: "callCameraButton"
            visible: CurrentCall.isVideo
            icon: CurrentCall.cameraEnabled ? "videocam" : "videocam_off"
            label: Texts.camera
            kind: CurrentCall.cameraEnabled ? CallControlButton.Normal : CallControlButton.Engaged
            onClicked: {
                CurrentCall.toggleCamera()
                screen.showControls()
            }
        }
        CallControlButton {
            name: "callMicrophoneButton"
            icon: CurrentCall.micEnabled ? "mic" : "mic_off"
            label: Texts.callMute
            kind: CurrentCall.micEnabled ? CallControlButton.Normal : CallControlButton.Engaged
            onClicked: {
                CurrentCall.toggleMic()
                screen.showControls()
            }
        }
        CallControlButton {
            name: "endCallButton"
            icon: "call_end"
            label: Texts.callEnd
            kind: CallControlButton.Danger
            onClicked: screen.controlsVisible ? CurrentCall.end() : screen.showControls()       // by a key, unseen
        }
    }
}
