import QtQuick
import Kolta.Ui
import Kolta.Screens

// The program's PIN: over the whole window while the program is locked, or a page that sets the PIN up, changes or
// removes it and closes with true when that is done.
FocusScope {
    id: screen

    property alias mode: pin.mode
    readonly property bool isLock: mode === ProgramPin.Unlock

    // What has been typed to the end is done or refused first.
    function leave() {
        if (!pin.isBusy())
            Navigator.pop(false)
    }

    focus: true
    Keys.onPressed: event => {
        if (event.key === Qt.Key_Escape && !screen.isLock)
            screen.leave()
        else
            pin.press(event.key, event.text, event.isAutoRepeat)
        event.accepted = true
    }
    // Nothing below reacts to keys, but the program can be ended.
    Keys.onShortcutOverride: event => {
        event.accepted = isLock && !(event.key === Qt.Key_Q && event.modifiers === Qt.ControlModifier)
    }

    ProgramPin {
        id: pin
        onDone: if (!screen.isLock) Navigator.pop(true)
    }
    Rectangle {
        anchors.fill: parent
        color: Theme.scaffoldBackgroundColor

        MouseArea {
            anchors.fill: parent
            hoverEnabled: true
            acceptedButtons: Qt.AllButtons
            onClicked: screen.forceActiveFocus()
            onWheel: wheel => wheel.accepted = true
        }
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
        hasMaximize: false
    }
    Column {
        anchors { centerIn: parent; verticalCenterOffset: titleBar.height / 2 }
        width: 320

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "lock_outline"
            size: 64
            color: Theme.textSecondaryColor
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            leftPadding: 8
            topPadding: 16
            text: "KOLTA"
            font { pixelSize: 28; weight: 700; letterSpacing: 8 }
        }
        Label {
            objectName: "pinTitle"
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 12
            text: pin.title
            color: Theme.textSecondaryColor
            font.pixelSize: 16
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
            topPadding: 16
            bottomPadding: 12
            text: Texts.typePin
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
        TextButton {
            objectName: "pinCancelButton"
            anchors.horizontalCenter: parent.horizontalCenter
            visible: !screen.isLock
            activeFocusOnTab: false             // the keyboard belongs to the digits
            text: Texts.cancelPin
            onClicked: screen.leave()
        }
    }
}
