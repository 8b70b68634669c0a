import QtQuick
import Kolta.Ui
import Kolta.Screens

// The text of a message that has blocks of code: these and the paragraphs around them below each other.
Column {
    id: column

    property messageText content
    property real maximumWidth: Infinity
    property bool isRevealed: false

    spacing: 6

    Repeater {
        model: column.content.blocks

        Loader {
            id: block

            required property var modelData

            sourceComponent: modelData.isCode ? code : paragraph

            Component {
                id: paragraph
                RichText {
                    width: Math.min(implicitWidth, column.width > 0 ? column.width : implicitWidth)
                    maximumWidth: column.maximumWidth
                    runs: block.modelData.runs
                    font.pixelSize: column.content.fontSize
                    selectable: true
                    isRevealed: column.isRevealed
                    onRevealedChanged: if (isRevealed) column.isRevealed = true
                    onLinkActivated: link => LinkOpener.open(link)
                }
            }
            Component {
                id: code
                CodeBlock {
                    width: column.width > 0 ? column.width : implicitWidth
                    code: block.modelData.code
                    language: block.modelData.language
                    fontSize: column.content.fontSize - 2
                }
            }
        }
    }
}
