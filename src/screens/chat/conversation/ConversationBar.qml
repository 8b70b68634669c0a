import QtQuick
import Kolta.Ui
import Kolta.Screens

// The lower edge of an open chat: where the user writes or, when that can't be, why.
Item {
    id: bar

    required property ChatScreenItem screen

    // What the messages leave free. The box keeps its shape for a moment after a send; they go to their place at once.
    property real room: screen.isWritable ? composer.settledHeight + 4 + notice.height : height
    Behavior on room {
        enabled: bar.screen.isWritable
        NumberAnimation {
            duration: Motion.ms(bar.screen.composer.isHeld ? 300 : 220)
            easing.type: bar.screen.composer.isHeld ? Easing.BezierSpline : Easing.OutQuint
            easing.bezierCurve: [0.1992, 0.0106, 0.2792, 0.9103, 1, 1]
        }
    }

    height: screen.isWritable ? composer.height + 4 + notice.height : screen.plate !== "" ? 64 : 0
    visible: height > 0

    ContactNotice {
        id: notice
        anchors { left: parent.left; right: parent.right; top: parent.top; topMargin: 4 }
        visible: isShown && bar.screen.isWritable
        record: bar.screen.record
    }
    ComposerRow {
        id: composer
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: implicitHeight
        visible: bar.screen.isWritable
        enabled: bar.screen.isWritable
        composer: bar.screen.composer
        textScale: bar.screen.textScale
        isGliding: bar.screen.glideWindow.open
    }
    ConversationPlate {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        visible: bar.screen.plate !== ""
        text: bar.screen.plate
        icon: bar.screen.plateIcon
    }
}
