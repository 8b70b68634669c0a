import QtQuick
import Kolta.Ui

// Whatever can be pressed, by the pointer or by the keyboard. Its own look is only the answer to that: a veil while
// the pointer is over it, a stronger one while it is pressed, the ring of the keyboard.
Item {
    id: pressable

    property real radius: 0
    property bool hasVeil: true
    property bool isOnDark: false           // in both themes, as over a picture
    property real veilMargin: 0             // at its sides
    property bool hasFocusRing: true        // else the veil shows where the keyboard is
    readonly property bool isHovered: area.containsMouse
    readonly property bool isPressed: area.pressed || keyPressed
    property bool keyPressed: false
    property alias cursorShape: area.cursorShape
    property alias acceptedButtons: area.acceptedButtons
    property bool canBeHeld: false          // else a long press is a click like any other
    property var pressMeaning: Accessible.name   // a double click counts twice only where this stays as it is
    signal clicked()
    signal rightClicked(point position)
    signal held()

    function pointer() { return area.mapToItem(null, area.mouseX, area.mouseY) }        // its place in the window

    activeFocusOnTab: enabled
    Keys.onPressed: event => {
        if (![Qt.Key_Return, Qt.Key_Enter, Qt.Key_Space].includes(event.key))
            return
        event.accepted = true               // also while it is held: on "Cancel" it must not send what lies around that
        if (!event.isAutoRepeat)
            keyPressed = true
    }
    Keys.onReleased: event => {
        if (event.isAutoRepeat || !keyPressed)
            return
        event.accepted = true
        keyPressed = false
        clicked()
    }
    onActiveFocusChanged: keyPressed = false

    Rectangle {
        anchors { fill: parent; leftMargin: pressable.veilMargin; rightMargin: pressable.veilMargin }
        radius: pressable.radius
        color: pressable.isOnDark ? Qt.alpha("white", pressable.isPressed ? 0.16 : 0.1)
                                  : pressable.isPressed ? Theme.selectedColor : Theme.hoverColor
        visible: pressable.hasVeil && pressable.enabled
                 && (pressable.isPressed || pressable.isHovered || pressable.activeFocus && ring.isMissing)
    }
    MouseArea {
        id: area
        anchors.fill: parent
        hoverEnabled: true
        onClicked: event => {
            if (event.button === Qt.RightButton)
                pressable.rightClicked(Qt.point(event.x, event.y))
            else
                pressable.clicked()
        }
        onPressAndHold: event => {
            event.accepted = pressable.canBeHeld && event.button === Qt.LeftButton
            if (event.accepted)
                pressable.held()
        }
    }
    FocusRing {
        id: ring

        readonly property bool isMissing: !pressable.hasFocusRing && KeyboardFocus.isShown

        radius: pressable.radius + reach
        opacity: pressable.hasFocusRing ? 1 : 0
    }
}
