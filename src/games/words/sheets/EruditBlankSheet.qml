import QtQuick
import Kolta.Ui

// Asks which letter a blank stands for. It can be typed, too.
Sheet {
    id: sheet

    required property var letters
    signal chosen(string letter)

    function choose(letter) {
        close()
        chosen(letter)
    }

    maximumWidth: 424                       // four lines of eight
    Keys.onLeftPressed: KeyboardFocus.step(false)
    Keys.onRightPressed: KeyboardFocus.step(true)
    Keys.onPressed: event => {
        const letter = event.text.toUpperCase()
        event.accepted = letters.indexOf(letter) >= 0
        if (event.accepted)
            choose(letter)
    }

    Grid {
        anchors.horizontalCenter: parent.horizontalCenter
        columns: Math.max(1, Math.floor((parent.width + spacing) / (42 + spacing)))
        spacing: 8

        Repeater {
            model: sheet.letters

            PressFeedback {
                required property string modelData

                objectName: "eruditBlank" + modelData
                width: tile.width
                height: tile.height
                radius: 5
                Accessible.role: Accessible.Button
                Accessible.name: modelData
                onClicked: sheet.choose(modelData)

                EruditTileView {
                    id: tile
                    letter: parent.modelData
                    elevated: parent.isHovered
                }
            }
        }
    }
}
