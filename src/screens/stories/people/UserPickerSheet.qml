import QtQuick
import Kolta.Ui
import Kolta.Screens

// Lets the user choose several people. Who dismisses it has chosen nothing: `chosen` doesn't come then.
Sheet {
    id: sheet

    property alias title: title.text
    property var initialUsers: []           // User records, such as an earlier choice has given
    signal chosen(var users, var ids)       // before `closed`

    objectName: "userPicker"
    padding: 0
    onOpened: {
        search.text = ""
        picker.begin(initialUsers)
    }
    onClosed: picker.end()

    Item {
        width: parent.width
        height: 0.7 * sheet.height - 12     // with the handle above

        UserPicker {
            id: picker
        }
        Label {
            id: title
            anchors { left: parent.left; right: parent.right; top: parent.top; margins: 16; topMargin: 12 }
            font { pixelSize: 18; weight: 600 }
        }
        TextField {
            id: search
            objectName: "userSearch"
            anchors { left: parent.left; right: parent.right; top: title.bottom; margins: 16; topMargin: 12 }
            icon: "search"
            hint: Texts.userPickerHint
            onTextChanged: picker.search(text)
            Keys.onDownPressed: if (list.visible && list.count > 0) list.enter(0)
        }
        RowList {
            id: list

            function enter(index) {
                currentIndex = Math.min(index, count - 1)
                currentItem.forceActiveFocus()
            }

            objectName: "offeredUsers"
            anchors { left: parent.left; right: parent.right; top: search.bottom; bottom: done.top; topMargin: 8; bottomMargin: 8 }
            visible: !picker.isSearching
            highlightMoveDuration: 0
            model: picker.rows
            emptyText: picker.hasFailed ? Texts.searchDoesNotAnswer
                     : picker.hasQuery ? Texts.userPickerFoundNobody : Texts.userPickerKnowsNobody
            delegate: PersonRow {
                required property int index
                required property offeredUser record

                objectName: "offeredUser" + record.id
                width: list.width
                name: record.name
                avatarUrl: record.avatarUrl
                subtitle: record.zid === "" ? "" : "ZID " + record.zid
                Accessible.checkable: true
                Accessible.checked: record.isChosen
                onClicked: picker.toggle(record.id)
                Keys.onUpPressed: index === 0 ? search.forceActiveFocus() : list.enter(index - 1)
                Keys.onDownPressed: list.enter(index + 1)

                ChosenSign {
                    isChosen: record.isChosen
                    chosenColor: Theme.dangerColor
                    checkColor: "white"
                }
            }
        }
        HoneycombLoader {
            objectName: "userSearchLoader"
            anchors.centerIn: list
            visible: picker.isSearching
        }
        Button {
            id: done
            objectName: "usersChosen"
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 16 }
            text: Texts.userPickerDone
            color: Theme.accentColor
            textColor: Theme.onAccentColor
            onClicked: {
                sheet.chosen(picker.chosenUsers(), picker.chosenIds())
                sheet.close()
            }
        }
    }
}
