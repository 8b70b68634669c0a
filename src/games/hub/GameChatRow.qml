import QtQuick
import Kolta.Ui
import Kolta.Screens

// A chat in which a game can be begun: a click leads from its sheet to the chat's games.
PersonRow {
    required property var record
    required property GameSheet sheet

    objectName: "gameChat" + record.id
    width: ListView.view.width
    height: 52
    sidePadding: 20
    avatarSize: 36
    avatarUrl: record.avatarUrl
    name: record.title
    onClicked: {
        sheet.close()
        GameEntries.showGamesSheet(record.id)
    }

    ProfileChevron {}
}
