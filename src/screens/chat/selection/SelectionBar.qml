import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with the marked messages, in place of the composer.
LiteBlur {
    id: bar

    required property SelectedMessages selected

    implicitHeight: 64
    sigma: 30

    PointerShield { anchors.fill: parent }
    Rectangle {
        anchors.fill: parent
        color: Qt.alpha(Theme.surfaceColor, 0.65)
    }
    Row {
        readonly property real gap: (width - copy.width - forward.width - remove.width) / 3

        anchors { fill: parent; leftMargin: 16; rightMargin: 16 }
        leftPadding: gap / 2
        topPadding: 3
        spacing: gap
        enabled: bar.selected.count > 0

        SelectionAction {
            id: copy
            objectName: "copySelectedButton"
            text: Texts.copy
            icon: "content_copy"
            color: Theme.accentColor
            onClicked: Clipboard.setText(bar.selected.takeText())
        }
        SelectionAction {
            id: forward
            objectName: "forwardSelectedButton"
            text: Texts.forward
            icon: "forward"
            color: Theme.secondaryColor
            onClicked: bar.selected.forward()
        }
        SelectionAction {
            id: remove
            objectName: "deleteSelectedButton"
            text: Texts.delete
            icon: "delete_outline"
            color: Theme.dangerColor
            onClicked: question.open()
        }
    }
    PopupLoader {
        id: question
        sourceComponent: DeletionPopup {
            choice: bar.selected.deletion()
            bubble: null
            dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
            onWholeAlbumWanted: choice = bar.selected.deletionOfAlbums()
            onChosen: forEveryone => bar.selected.remove(forEveryone)
        }
    }
}
