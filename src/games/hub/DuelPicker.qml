import QtQuick
import Kolta.Ui
import Kolta.Screens

// Whom the user wants to play, one against one.
GameSheet {
    id: picker

    objectName: "duelPicker"
    onOpened: field.forceActiveFocus()

    DuelChoice {
        id: choice
        query: field.text
    }
    GameSheetTitle {
        id: title
        text: Texts.duelTitle
    }
    Item {
        id: search
        width: parent.width
        height: 48

        TextField {
            id: field
            objectName: "duelSearch"
            anchors { left: parent.left; right: parent.right; margins: 20 }
            icon: "search"
            hint: Texts.duelSearch
            onAccepted: {
                if (choice.query === "" || choice.firstChatId === 0)
                    return
                picker.close()
                GameEntries.showGamesSheet(choice.firstChatId)
            }

            IconButton {
                objectName: "clearDuelSearch"
                visible: choice.query !== ""
                width: 32
                height: 32
                icon: "close"
                iconSize: 18
                label: Texts.duelClearSearch
                color: Theme.textSecondaryColor
                onClicked: {
                    field.text = ""
                    field.forceActiveFocus()
                }
            }
        }
    }
    GameSheetList {
        id: people

        property int mostRows: 2            // the sheet keeps its height, and the field its place, while the user types

        height: Math.min(mostRows * rowHeight, Math.min(picker.room, 0.55 * picker.height - 12) - title.height - search.height)
        model: choice.rows
        emptyText: choice.query === "" ? Texts.duelNobody : Texts.duelNobodyFound.arg(choice.query)
        delegate: GameChatRow { sheet: picker }
        onCountChanged: mostRows = Math.max(mostRows, count)
    }
}
