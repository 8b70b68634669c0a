import QtQuick
import Kolta.Ui
import Kolta.Screens

// Finds people and channels by name or number.
PanelDialog {
    id: dialog

    objectName: "searchPeopleDialog"
    icon: "person_search"
    title: Texts.searchPeople
    onOpened: field.forceActiveFocus()
    data: LiteBlur {
        z: -1                               // below the shade
        anchors.fill: parent
        opacity: dialog.shown
        backdrop: dialog.Window.window ? dialog.Window.window.pageLayer : null
        sigma: 30
    }

    PeopleSearch {
        id: people
        query: field.text
        onOpened: dialog.close()
    }
    TextField {
        id: field
        objectName: "peopleSearchField"
        anchors { left: parent.left; leftMargin: 16; right: button.left; rightMargin: 8 }
        height: 42
        icon: "search"
        hint: Texts.zidOrUsername
        onAccepted: people.search()
    }
    Button {
        id: button
        objectName: "peopleSearchButton"
        anchors { right: parent.right; rightMargin: 16 }
        width: 42
        height: 42
        radius: 12
        color: Theme.accentColor
        textColor: Theme.onAccentColor
        isBusy: people.isLoading
        Accessible.name: Texts.searchPeople
        onClicked: people.search()
        Icon {
            anchors.centerIn: parent
            visible: !people.isLoading
            name: "arrow_forward"
            size: 20
            color: Theme.onAccentColor
        }
    }
    Divider {
        id: line
        anchors { left: parent.left; right: parent.right; top: field.bottom; topMargin: 12 }
    }
    FoundView {
        anchors { fill: parent; topMargin: line.y + 1 }
        model: people.rows
        onWritten: userId => people.writeTo(userId)
        onPersonOpened: userId => people.showCard(userId)
        onChannelOpened: channelId => people.openChannel(channelId)
        onToggled: channelId => people.toggleSubscription(channelId)
        footer: Item {
            width: dialog.width
            height: visible ? 44 : 0
            visible: people.isLoading && !people.isEmpty
            HoneycombLoader {
                anchors.centerIn: parent
                size: 18
                strokeWidth: 2
            }
        }
    }
    HoneycombLoader {
        anchors { centerIn: parent; verticalCenterOffset: 30 }
        visible: people.isLoading && people.isEmpty
        size: 24
    }
    Column {
        anchors { centerIn: parent; verticalCenterOffset: 30 }
        visible: !people.isLoading && people.isEmpty
        spacing: 12

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: people.hasFoundNobody ? "person_off" : "search"
            size: 48
            color: Qt.alpha(Theme.textSecondaryColor, 0.5)
        }
        Label {
            objectName: "peopleSearchHint"
            anchors.horizontalCenter: parent.horizontalCenter
            text: people.hint
            color: Theme.textSecondaryColor
            font.pixelSize: 14
        }
    }
}
