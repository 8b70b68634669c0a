import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who calls, and the two answers. Neither has the focus: whoever is typing must not answer by chance.
CallFrame {
    id: screen

    readonly property string kindIcon: CurrentCall.isVideo ? "videocam" : "call"

    objectName: "incomingCallScreen"

    CallBackdrop {
        anchors.fill: parent
        avatarUrl: CurrentCall.peerAvatarUrl
    }
    CallPortrait {
        anchors { left: parent.left; right: parent.right; top: parent.top; bottom: buttons.top; topMargin: screen.safeTop; bottomMargin: 16 }
        avatarSize: 144
        ringing: true
        subtitle: CurrentCall.isVideo ? Texts.incomingVideoCall : Texts.incomingAudioCall
        icon: screen.kindIcon
    }
    CallControlsRow {
        id: buttons
        y: parent.height - height - 44
        maxWidth: 340

        CallControlButton {
            name: "declineCallButton"
            size: 72
            icon: "call_end"
            label: Texts.decline
            kind: CallControlButton.Danger
            onClicked: CurrentCall.decline()
        }
        CallControlButton {
            name: "acceptCallButton"
            size: 72
            icon: screen.kindIcon
            label: Texts.accept
            kind: CallControlButton.Accept
            onClicked: CurrentCall.accept()
        }
    }
}
