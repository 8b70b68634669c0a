import QtQuick
import Kolta.Ui
import Kolta.Screens

// Beside the name of a chat while a game runs there; otherwise it takes no room.
Loader {
    id: joystick

    property alias chatId: mark.chatId
    property real size: 15
    property real idleOpacity: 0.38
    property real leftPadding: 5
    property real rightPadding: 0
    property bool opensGame: false

    active: mark.hasGame
    visible: active
    width: active ? leftPadding + size + rightPadding : 0
    height: active ? size : 0
    sourceComponent: Item {
        JoyGlyph {
            objectName: "gameMark"
            x: joystick.leftPadding
            anchors.verticalCenter: parent.verticalCenter
            joyState: mark.state
            size: joystick.size
            idleColor: Qt.alpha(Theme.foregroundColor, joystick.idleOpacity)
        }
        Loader {
            anchors { fill: parent; leftMargin: joystick.leftPadding - joystick.rightPadding; topMargin: -4; bottomMargin: -4 }
            active: joystick.opensGame
            sourceComponent: Pressable {
                objectName: "gameMarkButton"
                radius: 8
                cursorShape: Qt.PointingHandCursor
                Accessible.role: Accessible.Button
                Accessible.name: Texts.gameOpen
                onClicked: mark.open()

                Tip { text: Texts.gameOpen }
            }
        }
    }

    ChatGameMark {
        id: mark
    }
}
