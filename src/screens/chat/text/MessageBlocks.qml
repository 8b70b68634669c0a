import QtQuick
import Kolta.Ui
import Kolta.Screens

// The text of a message that has blocks of code: these and the paragraphs around them below each other.
Item {
    id: whole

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

        width: whole.width
        spacing: 6

        Repeater {
            model: whole.content.blocks

            Loader {
                id: block

                required property var modelData

                sourceComponent: modelData.isCode ? code : paragraph

                Component {
                    id: paragraph
                    RichText {
                        width: Math.min(implicitWidth, whole.width)
                        maximumWidth: whole.maximumWidth
                        runs: block.modelData.runs
                        font.pixelSize: whole.content.fontSize
                        selectable: true
                        isRevealed: whole.isRevealed
                        onRevealedChanged: if (isRevealed) whole.isRevealed = true
                        onLinkActivated: link => LinkOpener.open(link)
                    }
                }
                Component {
                    id: code
                    CodeBlock {
                        width: whole.width
                        code: block.modelData.code
                        runs: block.modelData.runs
                        language: block.modelData.language
                        fontSize: whole.content.fontSize - 2
                    }
                }
            }
        }
    }
}
