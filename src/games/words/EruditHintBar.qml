import QtQuick
import Kolta.Ui

// Names the hint that lies on the board, and leads to the others.
Item {
    id: bar

    required property var hints

    Arrow {
        objectName: "eruditHintBefore"
        anchors.right: middle.left
        icon: "chevron_left"
        label: Texts.eruditHintBefore
        onClicked: bar.hints.step(-1)
    }
    Pressable {
        id: middle
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(260, bar.width - 80)            // the arrows stay under the pointer from one word to the next
        height: bar.height
        radius: height / 2
        enabled: bar.hints.hasOthers
        activeFocusOnTab: false
        onClicked: bar.hints.step(1)
    }
    EruditLine {
        objectName: "eruditHintLine"
        anchors.fill: bar.hints.hasOthers ? middle : bar
        text: bar.hints.line
        color: EruditColors.statusText
        smallestSize: 10
    }
    Arrow {
        objectName: "eruditHintAfter"
        anchors.left: middle.right
        icon: "chevron_right"
        label: Texts.eruditHintAfter
        onClicked: bar.hints.step(1)
    }

    component Arrow: IconButton {
        height: parent.height
        visible: parent.hints.hasOthers
        iconSize: 22
        color: EruditColors.statusText
    }
}
