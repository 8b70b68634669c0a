import QtQuick
import Kolta.Ui

// A round button of a call with its name below. It takes its share of a CallControlsRow.
Item {
    id: control

    enum Kind { Normal, Engaged, Danger, Accept }

    property string name                    // of the part that is pressed
    property string icon
    property string label
    property int kind: CallControlButton.Normal
    property real size: 60
    signal clicked()

    width: parent.share
    height: caption.y + caption.height
    opacity: enabled ? 1 : 0.4

    Pressable {
        id: button
        objectName: control.name
        anchors.horizontalCenter: parent.horizontalCenter
        width: control.size
        height: control.size
        radius: width / 2
        hasVeil: false
        pressMeaning: control.icon
        scale: isPressed ? 0.9 : 1
        Accessible.role: Accessible.Button
        Accessible.name: control.label
        onClicked: control.clicked()

        Behavior on scale { NumberAnimation { duration: Motion.ms(110) } }
        RoundedBox {
            anchors.fill: parent
            radius: button.radius
            color: [Qt.alpha("white", 0.16), "white", Theme.hangUpColor, Theme.accentColor][control.kind]
            borderWidth: control.kind === CallControlButton.Normal ? 1 : 0
            borderColor: Qt.alpha("white", 0.1)

            Behavior on color { ColorAnimation { duration: Motion.ms(160) } }
        }
        RoundedBox {
            anchors.fill: parent
            visible: button.isHovered && control.enabled
            radius: button.radius
            color: Qt.alpha(sign.color, 0.1)
        }
        Icon {
            id: sign
            anchors.centerIn: parent
            name: control.icon
            size: Math.round(0.45 * control.size)
            color: control.kind === CallControlButton.Engaged || control.kind === CallControlButton.Accept ? Theme.nightColor : "white"
        }
    }
    Label {
        id: caption
        y: control.size + 8
        width: parent.width
        text: control.label
        color: Theme.callTextDimColor
        font.pixelSize: 12
        horizontalAlignment: Text.AlignHCenter
    }
}
