import QtQuick
import Kolta.Ui
import Kolta.Screens

// Where a text for the photo is written, in the form that it will have there.
FocusScope {
    id: entry

    property captionWords words
    signal finished()

    function begin(initial) {
        words = initial
        input.text = initial.text
        input.selectAll()
        input.forceActiveFocus()
    }
    function written() {
        words.text = input.text
        words.mostWidth = input.width
        return words
    }

    Rectangle {
        anchors.fill: parent
        color: Qt.alpha(EditorTheme.background, 0.7)
    }
    PointerShield {
        anchors.fill: parent
        onPressed: input.forceActiveFocus()
    }
    Rectangle {
        id: plate

        readonly property real surplus: height + 24 - entry.height

        x: (entry.width - width) / 2
        y: surplus <= 0 ? -surplus / 2 + 12 : Math.max(12 - surplus, Math.min(12, entry.height / 2 - input.cursorRectangle.y))
        width: input.width + 2 * entry.words.padding.width
        height: input.height + 2 * entry.words.padding.height
        radius: entry.words.radius
        color: entry.words.hasPlate && input.length > 0 ? entry.words.color : "transparent"

        TextEdit {
            id: input
            objectName: "captionText"
            anchors.centerIn: parent
            width: Math.min(Math.max(implicitWidth, input.length === 0 ? hint.implicitWidth + 3 : 2) + 2,
                            entry.width - 32 - 2 * entry.words.padding.width)
            focus: true
            activeFocusOnTab: true
            font: entry.words.font
            color: entry.words.textColor
            selectionColor: Theme.selectionColor
            selectedTextColor: color
            horizontalAlignment: length === 0 ? TextEdit.AlignLeft : entry.words.alignment      // the caret stands before the hint
            wrapMode: TextEdit.Wrap
            textFormat: TextEdit.PlainText
            selectByMouse: true
            cursorDelegate: Caret { target: input }
            Keys.onPressed: event => {
                event.accepted = [Qt.Key_Return, Qt.Key_Enter].includes(event.key) && (event.modifiers & Qt.ControlModifier)
                if (event.accepted)
                    entry.finished()
            }

            CaptionEmoji {
                target: input.textDocument
            }
            Label {
                id: hint
                x: 3
                visible: input.length === 0 && input.preeditText === ""
                text: Texts.captionHint
                color: Qt.alpha(EditorTheme.content, 0.4)
                font: input.font
            }
        }
    }
}
