import QtQuick
import Kolta.Ui
import Kolta.Screens

// A chooser above its button. The keyboard stays where it is.
ChooserPanel {
    id: floating

    required property Item button
    property real shown: 0

    function follow() {
        const place = chooser.floatingRect(button.mapToItem(null, 0, 0, button.width, button.height), Qt.size(parent.width, parent.height))
        x = place.x
        y = place.y
        width = place.width
        height = place.height
    }

    objectName: "floatingChooser"
    parent: button.Window.window.popupLayer
    opacity: shown
    transform: Translate { y: 8 * (1 - floating.shown) }
    onButtonChanged: follow()

    NumberAnimation on shown {
        to: 1
        duration: Motion.ms(150)
        easing: Motion.easeOut
    }
    Connections {
        target: floating.parent
        function onWidthChanged() { Qt.callLater(floating.follow) }         // the button moves with the window
        function onHeightChanged() { Qt.callLater(floating.follow) }
    }
    HoverHandler {
        onHoveredChanged: floating.chooser.setOnPanel(hovered)
    }
    FloatingCard {
        anchors.fill: parent

        RoundedClip {                       // what scrolls would stand out of the corners
            anchors.fill: parent
            radius: parent.radius

            Loader {
                anchors.fill: parent
                focus: true
                sourceComponent: floating.content
            }
        }
    }
}
