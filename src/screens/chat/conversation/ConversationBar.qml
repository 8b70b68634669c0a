import QtQuick
import Kolta.Ui
import Kolta.Screens

// The lower edge of an open chat: where the user writes or, when that can't be, why.
Item {
    id: bar

    required property ChatScreenItem screen

    height: screen.isWritable ? composer.height + 4 : screen.plate !== "" ? 64 : 0
    visible: height > 0

    ComposerRow {
        id: composer
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: implicitHeight
        visible: bar.screen.isWritable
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
