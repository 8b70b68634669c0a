import QtQuick
import Kolta.Ui
import Kolta.Screens

// The digits of a PIN for the pointer. The keyboard has its own, so Tab passes these by.
Grid {
    id: pad

    required property PinEntry entry
    property real keySize: 52

    columns: 3
    columnSpacing: 12
    rowSpacing: 8

    Repeater {
        model: ["1", "2", "3", "4", "5", "6", "7", "8", "9", "", "0", "⌫"]
        Pressable {
            id: key

            required property string modelData
            readonly property bool erases: modelData === "⌫"

            objectName: erases ? "pinErase" : "pinKey" + modelData
            width: pad.keySize
            height: pad.keySize
            radius: pad.keySize / 2
            enabled: modelData !== ""
            activeFocusOnTab: false
            Accessible.role: Accessible.Button
            Accessible.name: erases ? Texts.erasePinDigit : modelData
            Accessible.ignored: !enabled
            onClicked: pad.entry.press(erases ? Qt.Key_Backspace : 0, modelData, false)

            Rectangle {
                anchors.fill: parent
                visible: key.enabled && !key.erases
                radius: key.radius
                color: "transparent"
                border { width: 1; color: Qt.alpha(Theme.textSecondaryColor, 0.4) }

                Label {
                    anchors.centerIn: parent
                    text: key.modelData
                    font.pixelSize: 22
                }
            }
            Icon {
                anchors.centerIn: parent
                visible: key.erases
                name: "backspace"
                size: 22
                color: Theme.textSecondaryColor
            }
        }
    }
}
