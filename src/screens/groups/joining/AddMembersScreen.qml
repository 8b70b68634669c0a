import QtQuick
import Kolta.Ui
import Kolta.Screens

// Picks people and adds them to a group.
GroupPage {
    id: screen

    property var record                     // the group's

    function closeWhenDone() {
        if (choice.isDone)
            close()
    }

    objectName: "addMembersScreen"
    onIsCoveredChanged: Qt.callLater(closeWhenDone)
    Component.onCompleted: field.forceActiveFocus()

    MemberChoice {
        id: choice
        record: screen.record
        onAdded: screen.closeWhenDone()
    }
    Item {
        anchors { top: parent.top; topMargin: 8; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        width: Math.min(parent.width, screen.maximumWidth)
        Keys.onUpPressed: KeyboardFocus.step(false)
        Keys.onDownPressed: KeyboardFocus.step(true)

        ProfileRoundIconButton {
            id: back
            objectName: "backButton"
            x: 16
            width: 38
            height: 38
            icon: "arrow_back"
            label: Texts.back
            onClicked: screen.close()
        }
        Column {
            anchors { left: back.right; leftMargin: 12; right: add.left; rightMargin: 8; verticalCenter: back.verticalCenter }

            Label {
                width: parent.width
                text: Texts.addMembers
                font { pixelSize: 17; weight: 600 }
                fontSizeMode: Text.HorizontalFit            // in a narrow window
                minimumPixelSize: 14
            }
            Label {
                objectName: "chosenCount"
                visible: choice.chosenCount > 0
                text: Texts.selectedCount.arg(choice.chosenCount)
                color: Theme.textSecondaryColor
                font.pixelSize: 12
            }
        }
        Button {
            id: add

            readonly property bool hasPeople: choice.chosenCount > 0

            objectName: "addChosen"
            anchors { right: parent.right; rightMargin: 16; verticalCenter: back.verticalCenter }
            width: contentWidth + 32
            height: 38
            enabled: hasPeople && !isBusy
            opacity: 1
            radius: 19
            isBusy: choice.isAdding
            text: Texts.add
            color: hasPeople ? Theme.accentColor : Qt.alpha(Theme.cardColor, 0.5)
            textColor: hasPeople ? Theme.onAccentColor : Theme.textSecondaryColor
            font.pixelSize: 14
            onClicked: choice.add()
        }
        TextField {
            id: field
            objectName: "memberSearch"
            anchors { left: parent.left; right: parent.right; margins: 16; top: back.bottom; topMargin: 12 }
            icon: "search"
            hint: Texts.searchContacts
            onTextEdited: {
                choice.search(text)
                list.positionViewAtBeginning()
            }
        }
        RowList {
            id: list
            objectName: "memberCandidates"
            anchors { left: parent.left; right: parent.right; top: field.bottom; topMargin: 8; bottom: parent.bottom }
            model: choice.candidates
            emptyText: choice.isSearching ? "" : choice.hasSearchFailed ? Texts.searchDoesNotAnswer : Texts.noContactsFound
            move: null
            displaced: null
            highlightMoveDuration: 0
            delegate: MemberCandidateRow {
                width: list.width
                onToggled: choice.toggle(record.userId)
            }
            footer: Item {
                width: list.width
                height: (choice.isSearching ? 72 : 0) + 20

                HoneycombLoader {
                    objectName: "searchingMembers"
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: 24
                    visible: choice.isSearching
                    strokeWidth: 2
                }
            }
        }
    }
}
