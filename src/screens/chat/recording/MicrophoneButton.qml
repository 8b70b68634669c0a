import QtQuick
import Kolta.Ui
import Kolta.Screens

// Records a voice message while it is held. On the keyboard, where nothing can slide, the arrows lead it: up to go on
// alone, to the left to throw it away.
ComposerButton {
    id: button

    required property VoiceMessages voice
    readonly property VoiceRecorder recorder: voice.recorder

    objectName: "microphoneButton"
    icon: voice.isAllowed ? "mic" : "mic_off"
    iconColor: voice.isAllowed ? Theme.composerIconColor : Theme.textSecondaryColor
    label: Texts.recordVoice
    holdDelay: 150
    activeFocusOnTab: activeFocus || !recorder.isOpen
    onTapped: voice.showHint()
    onHoldStarted: voice.beginHold()
    onHoldMoved: offset => voice.followHold(offset)
    onHoldEnded: voice.endHold()
    Keys.onUpPressed: event => {
        event.accepted = recorder.isOpen
        recorder.lock()
    }
    Keys.onLeftPressed: recorder.cancel()
    Keys.onEscapePressed: event => {
        event.accepted = recorder.isOpen
        recorder.preview()
    }
}
