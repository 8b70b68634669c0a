import QtQuick
import Kolta.Ui
import Kolta.Screens

// The text of a message that has blocks of code: these and the paragraphs around them below each other.
Item {
    id: text

    property messageText content
    property real maximumWidth: Infinity
    property bool isRevealed: false

    implicitWidth: column.widest
    implicitHeight: column.implicitHeight

    Column {
        id: column

        readonly property real widest: {
            let widest = 0
            for (let i = 0; i < children.length; ++i)
                widest = Math.max(widest, children[i].item ? children[i].item.implicitWidth : 0)
            return widest
        }

        width: text.width
        spacing: 6

        Repeater {
            model: text.content.blocks

            Loader {
                id: block

                required property var modelData

                sourceComponent: modelData.isCode ? code : paragraph

                Component {
                    id: paragraph
                    RichText {
                        width: Math.min(implicitWidth, text.width)
                        maximumWidth: text.maximumWidth
                        runs: block.modelData.runs
                        font.pixelSize: text.content.fontSize
                        selectable: true
                        isRevealed: text.isRevealed
                        onRevealedChanged: if (isRevealed) text.isRevealed = true
                        onLinkActivated: link => LinkOpener.open(link)
                    }
                }
                Component {
                    id: code
                    CodeBlock {
                        width: text.width
                        code: block.modelData.code
                        language: block.modelData.language
                        fontSize: text.content.fontSize - 2
                    }
                }
            }
        }
    }
}
