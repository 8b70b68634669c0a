import QtQuick
import Kolta.Ui
import Kolta.Screens

// Where those are ticked who aren't to see the user's stories.
DraggableSheet {
    id: sheet

    required property HiddenStoryViewers viewers

    objectName: "hideFromEditor"
    share: 0.7
    highest: 0.7
    lowest: 0.4
    rests: [0.7]
    radius: 16
    color: Theme.cardColor
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)
    onOpened: {
        viewers.beginEditing()
        search.forceActiveFocus()
    }
    onClosed: viewers.endEditing()

    head: Label {
        width: parent.width
        bottomPadding: 12
        text: Texts.hideStoriesFrom
        font { pixelSize: 16; weight: 600 }
        horizontalAlignment: Text.AlignHCenter
    }

    TextField {
        id: search
        objectName: "hideFromSearch"
        x: 16
        width: parent.width - 32
        radius: 10
        hasOutline: false
        icon: "search"
        hint: Texts.hideStoriesSearch
        onTextChanged: sheet.viewers.search(text)
    }
    HoneycombLoader {
        anchors.centerIn: list
        visible: sheet.viewers.isSearching
    }
    RowList {
        id: list
        objectName: "hideFromList"
        anchors { left: parent.left; right: parent.right; top: search.bottom; topMargin: 8; bottom: done.top; bottomMargin: 8 }
        visible: !sheet.viewers.isSearching
        keyNavigationEnabled: false
        currentIndex: -1
        emptyText: search.text.trim() === "" ? Texts.hideStoriesStartTyping
                 : sheet.viewers.hasSearchFailed ? Texts.searchDoesNotAnswer : Texts.hideStoriesNobodyFound
        model: sheet.viewers.offered
        onVisibleChanged: positionViewAtBeginning()
        delegate: PersonRow {
            id: row

            required property listedPerson record
            required property int index

            objectName: "hideFrom" + record.id
            width: list.width
            name: record.name
            subtitle: record.zid === "" ? "" : "ZID " + record.zid
            avatarUrl: record.avatarUrl
            avatarSize: 44
            avatar.color: Theme.selectedColor
            Accessible.role: Accessible.CheckBox
            Accessible.checked: record.isChosen
            onClicked: sheet.viewers.toggle(record.id)
            onActiveFocusChanged: if (activeFocus) list.positionViewAtIndex(index, ListView.Contain)

            Rectangle {
                width: 24
                height: 24
                radius: 12
                color: row.record.isChosen ? Theme.dangerColor : "transparent"
                border { width: row.record.isChosen ? 0 : 2; color: Theme.textSecondaryColor }

                Icon {
                    anchors.centerIn: parent
                    visible: row.record.isChosen
                    name: "check"
                    size: 16
                    color: "white"
                }
            }
        }
    }
    Button {
        id: done
        objectName: "hideFromDone"
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 16 }
        text: Texts.hideStoriesDone
        color: Theme.accentColor
        textColor: Theme.onAccentColor
        onClicked: sheet.close()
    }
}
