import QtQuick
import Kolta.Ui
import Kolta.Screens

// What ends a history, a chat or a relation with a person, and the questions before it.
Item {
    id: dangers

    required property PersonCard card
    readonly property cardLook look: card.look

    implicitHeight: rows.height

    ProfileCard {
        id: rows
        width: parent.width

        ProfileDangerRow {
            objectName: "clearHistoryRow"
            visible: dangers.look.chatId !== 0
            icon: "cleaning_services"
            label: Texts.clearHistory
            onClicked: clearing.open()
        }
        ProfileDangerRow {
            objectName: "deleteChatRow"
            visible: dangers.look.chatId !== 0
            icon: "delete_outline"
            label: Texts.deleteChatTitle
            onClicked: deleting.open()
        }
        ProfileDangerRow {
            objectName: "blockRow"
            icon: "block"
            label: dangers.look.isBlocked ? Texts.unblock : Texts.block
            color: dangers.look.isBlocked ? Theme.accentTextColor : Theme.dangerRowColor
            onClicked: dangers.card.toggleBlock()
        }
        ProfileDangerRow {
            objectName: "removeContactRow"
            visible: dangers.look.canBeRemoved
            icon: "person_remove"
            label: Texts.removeContact
            color: Theme.textSecondaryColor
            onClicked: removing.open()
        }
        ProfileDangerRow {
            objectName: "reportRow"
            icon: "outlined_flag"
            label: Texts.reportPerson
            color: Theme.warningColor
            onClicked: reporting.open()
        }
    }
    PopupLoader {
        id: clearing
        sourceComponent: Sheet {
            objectName: "clearHistorySheet"
            radius: 20
            Keys.onUpPressed: KeyboardFocus.step(false)
            Keys.onDownPressed: KeyboardFocus.step(true)

            SheetChoice {
                objectName: "clearHistoryForMe"
                icon: "cleaning_services"
                text: Texts.clearHistoryForMe
                onClicked: dangers.card.clearHistory(false)
            }
            SheetChoice {
                objectName: "clearHistoryForAll"
                icon: "delete_forever"
                text: Texts.clearHistoryForAll
                hint: Texts.clearHistoryForAllHint
                isDanger: true
                textColor: Theme.missedColor
                onClicked: clearingForBoth.open()
            }
            SheetChoice {
                objectName: "keepHistory"
                icon: "close"
                text: Texts.cancel
            }
        }
    }
    PopupLoader {
        id: clearingForBoth
        sourceComponent: ConfirmDialog {
            objectName: "clearForBothDialog"
            title: Texts.clearHistoryQuestion
            message: Texts.clearHistoryWarning
            confirmText: Texts.clearHistoryNow
            isDanger: true
            onAccepted: dangers.card.clearHistory(true)
        }
    }
    PopupLoader {
        id: deleting
        sourceComponent: DeleteChatDialog {
            chat: dangers.card.chat
            onChosen: forEveryone => dangers.card.deleteChat(forEveryone)
        }
    }
    PopupLoader {
        id: removing
        sourceComponent: ConfirmDialog {
            objectName: "removeContactDialog"
            title: Texts.removeContactQuestion
            titleSize: 16
            message: Texts.removeContactWarning.arg(dangers.card.chat.name)
            confirmText: Texts.deleteInMenu
            isDanger: true
            onAccepted: dangers.card.removeContact()
        }
    }
    PopupLoader {
        id: reporting
        sourceComponent: ReportSheet {
            onChosen: reason => dangers.card.report(reason)
        }
    }
}
