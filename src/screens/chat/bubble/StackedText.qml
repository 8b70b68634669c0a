import QtQuick
import Kolta.Screens

// A message's text, if it has one, with the time in a row of its own below.
Item {
    id: stack

    property messageLook look
    property real maximumWidth
    property bool isRevealed: false
    readonly property real gap: !look.hasText ? 0 : look.layout.isJumbo ? 4 : 3
    signal retried()

    implicitWidth: Math.max(look.hasText ? text.implicitWidth : 0, time.implicitWidth)
    implicitHeight: text.height + gap + time.height

    Loader {
        id: text
        active: stack.look.hasText
        width: stack.look.text.hasCode ? stack.width : Math.min(implicitWidth, stack.width)
        x: stack.look.layout.isJumbo && stack.look.isMine ? stack.width - width : 0
        height: active ? implicitHeight : 0
        sourceComponent: stack.look.text.hasCode ? blocks : plain
    }
    MessageTime {
        id: time
        x: stack.look.isMine || !stack.look.layout.isJumbo ? stack.width - width : 0
        y: text.height + stack.gap
        width: implicitWidth
        height: implicitHeight
        look: stack.look
        onRetried: stack.retried()
    }
    Component {
        id: plain
        MessageText {
            maximumWidth: stack.maximumWidth
            content: stack.look.text
            isRevealed: stack.isRevealed
            onRevealedChanged: stack.isRevealed = isRevealed
        }
    }
    Component {
        id: blocks
        MessageBlocks {
            maximumWidth: stack.maximumWidth
            content: stack.look.text
            isRevealed: stack.isRevealed
            onIsRevealedChanged: stack.isRevealed = isRevealed
        }
    }
}
