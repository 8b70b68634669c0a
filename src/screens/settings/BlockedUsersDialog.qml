import QtQuick
import Kolta.Ui
import Kolta.Screens

// Those whom the user has blocked.
PanelDialog {
    objectName: "blockedUsersDialog"
    title: Texts.blockedUsers
    radius: 16
    maximumWidth: 420
    maximumHeight: 500
    sideSpace: 24
    topSpace: 48
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    BlockedPeople {
        id: blocked
    }
    Rectangle {
        id: line
        y: 4
        width: parent.width
        height: 1
        color: Theme.dividerColor
    }
    HoneycombLoader {
        anchors.centerIn: list
        visible: blocked.isLoading && list.count === 0
    }
    RowList {
        id: list
        objectName: "blockedList"
        anchors { left: parent.left; right: parent.right; top: line.bottom; bottom: parent.bottom; bottomMargin: 8 }
        topMargin: 8
        keyNavigationEnabled: false
        emptyText: blocked.isLoading ? "" : blocked.isKnown ? Texts.noBlockedUsers : Texts.listNotLoaded
        model: blocked.rows
        delegate: PersonRow {
            id: row

            required property listedPerson record
            required property int index

            width: list.width
            name: record.name
            avatarUrl: record.avatarUrl
            avatar.letterSize: 16
            hasDivider: index > 0
            isPressable: false

            TextButton {
                objectName: "unblock" + row.record.id
                text: Texts.unblock
                textColor: Theme.accentTextColor
                font.pixelSize: 13
                onClicked: blocked.unblock(row.record.id)
                onActiveFocusChanged: if (activeFocus) list.positionViewAtIndex(row.index, ListView.Contain)
            }
        }
    }
}
