import QtQuick
import Kolta.Ui

// An emoji that can be pressed and held: it grows under the finger until the hold counts.
Item {
    id: cell

    default property alias content: middle.data
    property bool isWorn: false
    property bool isCurrent: false          // where the keyboard is
    signal tapped()
    signal held()

    Accessible.role: Accessible.Button

    Rectangle {
        anchors { fill: parent; margins: 2 }
        radius: 10
        color: cell.isWorn || area.isPressed ? Theme.selectedColor : Theme.hoverColor
        visible: cell.isWorn || cell.enabled && (hover.hovered || area.isPressed)
        border { width: cell.isWorn ? 1 : 0; color: Theme.accentColor }
    }
    Rectangle {
        anchors { fill: parent; margins: 1 }
        visible: cell.isCurrent && KeyboardFocus.isShown
        radius: 11
        color: "transparent"
        border { width: 2; color: Theme.accentColor }
    }
    Item {
        id: middle

        readonly property bool isGrowing: area.isPressed && !area.isHeld

        anchors.centerIn: parent
        width: 40
        height: 40
        onIsGrowingChanged: {
            growth.stop()
            back.stop()
            if (isGrowing)
                growth.start()
            else
                back.start()
        }

        NumberAnimation {
            id: growth
            target: middle
            property: "scale"
            to: 1.25
            duration: Motion.ms(area.holdDelay)
            easing.type: Easing.InQuad
        }
        NumberAnimation {
            id: back
            target: middle
            property: "scale"
            to: 1
            duration: Motion.ms(160)
            easing.type: Easing.OutQuint
        }
    }
    HoverHandler {
        id: hover
        cursorShape: Qt.PointingHandCursor
    }
    PressHoldArea {
        id: area

        property bool isHeld: false

        anchors.fill: parent
        holdDelay: 640
        onIsPressedChanged: isHeld = false
        onTapped: cell.tapped()
        onHoldStarted: {
            isHeld = true
            cell.held()
        }
    }
}
