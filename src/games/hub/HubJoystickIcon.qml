import QtQuick
import Kolta.Ui
import Kolta.Screens

// All of the user's games in one sign, with a mark while an invitation waits.
JoyGlyph {
    id: icon

    objectName: "hubJoystick"
    size: 21
    joyState: mark.state
    idleColor: Qt.alpha(Theme.textSecondaryColor, 0.7)

    HubMark {
        id: mark
    }
    Label {
        objectName: "inviteMark"
        anchors { right: parent.right; rightMargin: -0.3 * icon.size }
        y: -0.3 * icon.size
        height: font.pixelSize
        visible: mark.hasInvite
        text: "!"
        color: GameColors.red
        font { pixelSize: Math.round(0.72 * icon.size); weight: 900 }
        verticalAlignment: Text.AlignVCenter
    }
}
