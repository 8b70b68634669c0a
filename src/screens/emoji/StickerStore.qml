import QtQuick
import Kolta.Ui
import Kolta.Screens

// The sticker packs that can be had.
Popup {
    id: store

    property StickerShelf packs: null       // of the panel that has opened it, as long as that is there

    style: Motion.sheetStyle
    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
    onClosed: if (packs !== null) packs.refresh()

    StickerCatalog {
        id: catalog
        onInstalled: store.close()
    }
    RoundedBox {
        id: panel
        objectName: "stickerStore"
        anchors.horizontalCenter: parent.horizontalCenter
        y: store.height - height * store.shown + pull.distance
        width: Math.min(560, store.width)
        height: 0.85 * store.height
        radius: 20
        bottomLeftRadius: 0
        bottomRightRadius: 0
        color: Theme.surfaceColor

        PointerShield {
            anchors.fill: parent
        }
        Item {
            id: head
            width: parent.width
            height: title.y + title.height + 12

            SheetPull {
                id: pull
                sheet: store
                panel: panel
            }
            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 10
                width: 36
                height: 4
                radius: 2
                color: Qt.alpha(Theme.textSecondaryColor, 0.3)
            }
            Label {
                id: title
                x: 16
                y: 20
                width: parent.width - 32
                text: Texts.addStickers
                font { pixelSize: 18; weight: 600 }
            }
        }
        TextField {
            id: search
            objectName: "stickerSearch"
            anchors { left: parent.left; right: parent.right; top: head.bottom; leftMargin: 16; rightMargin: 16 }
            height: 42
            focus: true
            color: Theme.cardColor
            hasOutline: false
            icon: "search"
            hint: Texts.searchStickers
            onTextChanged: catalog.query = text
        }
        HoneycombLoader {
            anchors.centerIn: list
            visible: catalog.isLoading
            strokeWidth: 2
        }
        RowList {
            id: list
            objectName: "storeEntries"
            anchors { left: parent.left; right: parent.right; top: search.bottom; bottom: parent.bottom }
            visible: !catalog.isLoading
            topMargin: 8
            bottomMargin: 16
            model: catalog.entries
            emptyText: catalog.isKnown ? Texts.nothingFound : Texts.listNotLoaded
            delegate: StickerStoreRow {
                objectName: "storeEntry" + model.recordId
                width: list.width
                entry: model.record
                percent: catalog.percent
                onAdded: catalog.add(model.recordId)
                onRemoved: catalog.remove(model.recordId)
                onActiveFocusChanged: if (activeFocus) list.positionViewAtIndex(index, ListView.Contain)
            }
        }
    }
}
