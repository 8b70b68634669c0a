import QtQuick
import Kolta.Ui
import Kolta.Screens

// Says in place of a chat's header how many messages are marked.
Item {
    id: header

    required property SelectedMessages selected

    implicitHeight: 46

    Pressable {
        objectName: "endSelectionButton"
        width: 46
        height: 46
        radius: 23
        Accessible.role: Accessible.Button
        Accessible.name: Texts.cancel
        onClicked: header.selected.end()

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: 23
            color: Theme.composerButtonColor
        }
        Icon {
            anchors.centerIn: parent
            name: "close"
            size: 20
        }
    }
    Rectangle {
        x: 54
        width: parent.width - x
        height: 46
        radius: 23
        color: Theme.composerButtonColor
        border { width: 0.5; color: Theme.dividerColor }

        PointerShield { anchors.fill: parent }
        Label {
            objectName: "selectedCount"
            anchors.centerIn: parent
            width: Math.min(implicitWidth, parent.width - 32)
            text: Texts.selectedCount.arg(header.selected.count)
            font { pixelSize: 15; weight: 600 }
        }
    }
}
