import QtQuick
import Kolta.Ui

// The round button of every composer: a tap does one thing, a hold another.
Item {
    id: button

    property string icon
    property string label                   // what it does: its tip, and for those who can't see the icon
    property bool isPrimary: false
    property color iconColor: isPrimary ? Theme.onAccentColor : Theme.composerIconColor
    property alias holdDelay: area.holdDelay
    readonly property bool isPressed: area.isPressed
    signal tapped()
    signal holdStarted()
    signal holdMoved(point offset)
    signal holdEnded()

    function pointer() { return mapToItem(null, hover.point.position) }     // its place in the window

    property bool isHeldByKey: false
    function isPressKey(key) { return [Qt.Key_Return, Qt.Key_Enter, Qt.Key_Space].includes(key) }

    implicitWidth: 46
    implicitHeight: 46
    activeFocusOnTab: true
    Accessible.role: Accessible.Button
    Accessible.name: label
    Accessible.onPressAction: tapped()
    Keys.onPressed: event => {
        event.accepted = isPressKey(event.key)
        if (!event.accepted || event.isAutoRepeat)
            return
        isHeldByKey = true
        area.press()
    }
    Keys.onReleased: event => {
        event.accepted = isPressKey(event.key)
        if (event.accepted && !event.isAutoRepeat && isHeldByKey) {
            isHeldByKey = false
            area.release()
        }
    }
    onActiveFocusChanged: {
        if (isHeldByKey)
            area.leave()
        isHeldByKey = false
    }

    Rectangle {
        anchors.fill: parent
        radius: width / 2
        color: button.isPrimary ? Theme.accentColor : Theme.composerButtonColor
        scale: area.isPressed ? 0.86 : 1
        Behavior on scale { NumberAnimation { duration: Motion.ms(90); easing.type: Easing.OutQuad } }

        Icon {
            anchors.centerIn: parent
            name: button.icon
            color: button.iconColor
        }
        Rectangle {
            anchors.fill: parent
            radius: parent.radius
            visible: hover.hovered
            color: Theme.hoverColor
        }
    }
    PressHoldArea {
        id: area
        anchors.fill: parent
        onTapped: button.tapped()
        onHoldStarted: button.holdStarted()
        onHoldMoved: offset => button.holdMoved(offset)
        onHoldEnded: button.holdEnded()
    }
    HoverHandler {
        id: hover
    }
    FocusRing {
        radius: button.width / 2 + reach
    }
    Tip {
        text: button.label
        isWanted: hover.hovered
    }
}
