import QtQuick
import Kolta.Ui
import Kolta.Screens

// Covers a locked chat until its PIN opens it.
FocusScope {
    id: cover

    property alias chatId: pin.chatId
    property bool takesKeyboard: true

    focus: true
    activeFocusOnTab: true                  // or Tab would lead away from the digits for good
    Component.onCompleted: if (takesKeyboard) forceActiveFocus()
    Keys.onPressed: event => event.accepted = pin.press(event.key, event.text, event.isAutoRepeat)

    ChatPin {
        id: pin
    }
    Rectangle {
        anchors.fill: parent
        color: Theme.scaffoldBackgroundColor

        MouseArea {
            anchors.fill: parent
            hoverEnabled: true
            acceptedButtons: Qt.AllButtons
            onClicked: cover.forceActiveFocus()
            onWheel: wheel => wheel.accepted = true
        }
    }
    Column {
        anchors.centerIn: parent
        width: 280

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 72
            height: 72
            radius: 36
            color: "transparent"
            border { width: 2; color: Theme.textSecondaryColor }

            Icon {
                anchors.centerIn: parent
                name: "lock_outline"
                size: 32
                color: Theme.textSecondaryColor
            }
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 20
            text: Texts.enterChatPin
            font { pixelSize: 18; weight: 600 }
        }
        Item {
            width: parent.width
            height: 72
            PinDots {
                anchors.centerIn: parent
                entry: pin
            }
        }
        Label {
            objectName: "pinError"
            width: parent.width
            height: 20
            horizontalAlignment: Text.AlignHCenter
            text: pin.error
            color: Theme.dangerColor
            font.pixelSize: 14
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 12
            text: Texts.typeChatPin
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
    }
}
