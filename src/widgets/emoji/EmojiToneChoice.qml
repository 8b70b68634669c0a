import QtQuick
import Kolta.Ui

// An emoji in every colour of skin, above the one that was asked for.
Popup {
    id: choice

    property var tones: []
    property rect cell                      // in the window
    signal picked(string emoji)

    function openAt(emojis, place) {
        tones = emojis
        cell = place
        open()
    }

    isBeside: true
    onOpened: row.children[0].forceActiveFocus()

    RoundedBox {
        readonly property real above: choice.cell.y - height - 4

        x: Math.max(8, Math.min(choice.cell.x + (choice.cell.width - width) / 2, choice.width - width - 8))
        y: above < 8 ? choice.cell.y + choice.cell.height + 4 : above
        width: row.width + 8
        height: 48
        radius: 12
        opacity: choice.shown
        color: Theme.menuColor
        shadowColor: Qt.alpha("black", 0.3)
        shadowOffset: 4
        shadowBlur: 16

        PointerShield {
            anchors.fill: parent
        }
        Row {
            id: row
            x: 4
            y: 4
            Keys.onLeftPressed: KeyboardFocus.step(false)
            Keys.onRightPressed: KeyboardFocus.step(true)

            Repeater {
                model: choice.tones

                Pressable {
                    objectName: "tone" + index
                    width: 40
                    height: 40
                    radius: 8
                    Accessible.role: Accessible.Button
                    Accessible.name: modelData
                    onClicked: {
                        choice.close()
                        choice.picked(modelData)
                    }

                    AppleEmoji {
                        anchors.centerIn: parent
                        width: 32
                        height: 32
                        emoji: modelData
                    }
                }
            }
        }
    }
}
