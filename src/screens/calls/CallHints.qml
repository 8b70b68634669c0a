import QtQuick
import Kolta.Ui
import Kolta.Screens

// Why the other side isn't seen or heard. The line keeps its height when there is nothing to say.
Item {
    width: parent.width
    height: 34

    Row {
        anchors.centerIn: parent
        spacing: 8

        CallHintPill {
            objectName: "cameraOffHint"
            visible: CurrentCall.hintsCameraOff
            icon: "videocam_off"
            text: Texts.callCameraIsOff
        }
        CallHintPill {
            objectName: "microphoneOffHint"
            visible: CurrentCall.hintsMicrophoneOff
            icon: "mic_off"
            text: Texts.callMicrophoneIsOff
        }
        CallHintPill {
            objectName: "weakConnectionHint"
            visible: CurrentCall.hintsWeakConnection
            icon: "signal_cellular_alt_1_bar"
            faintIcon: "signal_cellular_alt"
            text: Texts.callWeakConnection
            textColor: Theme.callWarningColor
        }
    }
}
