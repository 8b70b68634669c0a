import QtQuick
import Kolta.Ui

// A number on a wheel that is turned by the pointer, the mouse's wheel or the arrow keys.
FocusScope {
    id: wheel

    property alias count: path.model        // from 0 to one less
    property alias value: path.currentIndex
    property alias label: unit.text

    implicitWidth: 120
    implicitHeight: 5 * 36
    activeFocusOnTab: true
    Accessible.role: Accessible.SpinBox
    Accessible.name: value + " " + label
    Keys.onUpPressed: path.decrementCurrentIndex()
    Keys.onDownPressed: path.incrementCurrentIndex()

    Rectangle {
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter }
        height: 36
        radius: 8
        color: Theme.hoverColor
        border { width: wheel.activeFocus && KeyboardFocus.isShown ? 2 : 0; color: Theme.accentColor }
    }
    PathView {
        id: path
        anchors.fill: parent
        focus: true
        clip: true
        pathItemCount: 6
        preferredHighlightBegin: 0.5
        preferredHighlightEnd: 0.5
        snapMode: PathView.SnapToItem
        highlightMoveDuration: Motion.ms(200)
        path: Path {
            startX: 0.38 * path.width
            startY: -18
            PathLine { x: 0.38 * path.width; y: path.height + 18 }
        }
        delegate: Label {
            readonly property real distance: Math.abs(y + height / 2 - path.height / 2) / path.height

            width: 40
            height: 36
            text: index
            opacity: 1 - 1.5 * Math.min(0.6, distance)
            scale: 1 - 0.4 * distance
            font.pixelSize: 22
            horizontalAlignment: Text.AlignRight
            verticalAlignment: Text.AlignVCenter
        }
    }
    WheelHandler {
        property real turned: 0             // of the next notch: touch pads tell of many small parts

        acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
        onWheel: event => {
            turned += event.angleDelta.y
            for (; turned >= 120; turned -= 120)
                path.decrementCurrentIndex()
            for (; turned <= -120; turned += 120)
                path.incrementCurrentIndex()
        }
    }
    Label {
        id: unit
        x: 0.38 * parent.width + 28
        anchors.verticalCenter: parent.verticalCenter
        font { pixelSize: 16; weight: 500 }
    }
}
