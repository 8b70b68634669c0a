import QtQuick
import Kolta.Ui
import Kolta.Screens

// All pinned messages of a chat.
Sheet {
    id: sheet

    required property PinnedBar pins

    objectName: "pinnedSheet"
    radius: 20
    padding: 8
    onOpened: pins.loadAll()
    Keys.onUpPressed: list.enter(0)         // until a row has the keyboard
    Keys.onDownPressed: list.enter(0)

    Connections {
        target: sheet.pins
        function onChanged() {
            if (sheet.pins.count === 0)
                sheet.close()
            else if (sheet.isOpen)
                sheet.pins.loadAll()
        }
    }
    Label {
        id: title
        objectName: "pinnedSheetTitle"
        width: parent.width
        leftPadding: 16
        rightPadding: 16
        bottomPadding: 8
        text: Texts.pinnedMessages.arg(sheet.pins.count)
        color: Theme.textSecondaryColor
        font { pixelSize: 13; weight: 600 }
    }
    RowList {
        id: list
        objectName: "pinnedList"

        function enter(index) {
            currentIndex = Math.max(0, Math.min(index, count - 1))
            positionViewAtIndex(currentIndex, ListView.Contain)
            currentItem?.forceActiveFocus()
        }

        width: parent.width
        height: Math.min(contentHeight, sheet.height - 60 - 2 * sheet.padding - title.height)
        highlightMoveDuration: 0
        model: sheet.pins.all
        delegate: PinnedRow {
            objectName: "pinned" + message.id
            width: list.width
            message: model.message
            onClicked: {
                sheet.close()
                sheet.pins.open(index)
            }
            onUnpinned: sheet.pins.askToUnpin(message.id)
            Keys.onUpPressed: list.enter(index - 1)
            Keys.onDownPressed: list.enter(index + 1)
        }
    }
}
