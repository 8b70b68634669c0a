import QtQuick
import Kolta.Ui
import Kolta.Screens

// A member of a chat who can be invited to a game.
PersonRow {
    id: row

    property bool isChosen: false

    sidePadding: 20
    opacity: enabled ? 1 : 0.4
    Accessible.role: Accessible.CheckBox
    Accessible.checked: isChosen

    GameTick { isOn: row.isChosen }
}
