import QtQuick
import Kolta.Ui

// Names its parent once the pointer rests on it.
Item {
    id: tip

    property string text
    property bool isWanted: parent.isHovered
    property bool isBeside: false           // else below
    property bool wasPressed: false         // its parent may have opened what the tip would cover
    readonly property bool isDue: isWanted && !wasPressed && text !== ""

    // Nor is one sought that comes to light under a resting pointer, like the microphone after "Send".
    onIsWantedChanged: wasPressed = isWanted && parent.pointer !== undefined && LastTap.isAt(parent.pointer())
    onIsDueChanged: if (!isDue) bubble.active = false

    Timer {
        id: rest
        interval: 500
        running: tip.isDue
        onRunningChanged: if (running) bubble.active = false
        onTriggered: bubble.active = true
    }
    Connections {
        target: tip.parent
        ignoreUnknownSignals: true
        function onIsPressedChanged() { if (tip.parent.isPressed) tip.wasPressed = true }
    }
    Loader {
        id: bubble
        active: false
        sourceComponent: RoundedBox {
            readonly property point place: tip.parent.mapToItem(parent, 0, 0)
            readonly property real below: place.y + tip.parent.height + 4

            parent: tip.Window.window.popupLayer
            x: tip.isBeside ? place.x + tip.parent.width + 4
                            : Math.max(4, Math.min(place.x + (tip.parent.width - width) / 2, parent.width - width - 4))
            y: tip.isBeside ? place.y + (tip.parent.height - height) / 2
                            : below + height > parent.height - 4 ? place.y - height - 4 : below
            width: Math.min(label.implicitWidth, 320) + 20
            height: label.implicitHeight + 12
            radius: 8
            color: Theme.menuColor
            shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.18)
            shadowOffset: 3
            shadowBlur: 12

            Label {
                id: label
                anchors.centerIn: parent
                width: parent.width - 20
                text: tip.text
                font.pixelSize: 12
            }
        }
    }
}
