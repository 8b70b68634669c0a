import QtQuick
import Kolta.Ui

// A row of a menu of settings: what it is about, and at its end how it stands or where it leads. The whole row is
// pressed; a switch in it shows the value that its owner holds.
Pressable {
    id: row

    property string icon                    // without one the title keeps its place
    property string title
    property real titleSize: 16
    property string subtitle
    property var checked                    // true or false: a switch
    property color switchColor: Theme.accentColor
    property string value                   // a word or a number
    property color chipColor: valueColor
    property bool hasChip: true             // around the value
    property color valueColor: Theme.textSecondaryColor
    property bool leadsOn: false            // to another page: an arrow
    property color color: Theme.foregroundColor
    property color iconColor: Theme.textSecondaryColor
    property real avatarSize: 0             // of a PersonRow beside it, with which icon and title then line up
    property real indent: 0                 // of what belongs to the row above
    default property alias trailing: end.data

    implicitWidth: 300
    implicitHeight: Math.max(50, lines.height + 20)
    hasFocusRing: false
    opacity: enabled ? 1 : 0.4
    Accessible.role: checked === undefined ? Accessible.Button : Accessible.CheckBox
    Accessible.name: title
    Accessible.description: [subtitle, value].filter(text => text !== "").join(", ")
    Accessible.checked: checked === true
    pressMeaning: checked ?? title

    Icon {
        x: row.indent + 16 + Math.max(0, row.avatarSize - width) / 2
        anchors.verticalCenter: parent.verticalCenter
        name: row.icon
        size: 22
        color: row.iconColor
    }
    Column {
        id: lines
        x: row.indent + (row.avatarSize > 0 ? 16 + row.avatarSize + 12 : 52)
        anchors.verticalCenter: parent.verticalCenter
        width: end.x - x - (end.width > 0 ? 12 : 0)
        spacing: 2

        Label {
            width: parent.width
            text: row.title
            color: row.color
            font.pixelSize: row.titleSize
            fontSizeMode: Text.Fit          // a long word isn't broken
            minimumPixelSize: 13
            wrapMode: Text.WordWrap
            maximumLineCount: 2
        }
        Label {
            width: parent.width
            visible: text !== ""
            text: row.subtitle
            color: Theme.textSecondaryColor
            font.pixelSize: 12
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
    }
    Row {
        id: end
        anchors { right: parent.right; rightMargin: row.leadsOn ? 12 : 16; verticalCenter: parent.verticalCenter }
        height: 28
        spacing: 4

        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            visible: row.value !== ""
            width: word.width + (row.hasChip ? 20 : 0)
            height: 26
            radius: 8
            color: row.hasChip ? Qt.alpha(row.chipColor, 0.15) : "transparent"

            Label {
                id: word
                anchors.centerIn: parent
                width: Math.min(implicitWidth, row.width / 2)
                text: row.value
                color: row.valueColor
                font { pixelSize: row.hasChip ? 13 : 15; weight: row.hasChip ? 600 : 400 }
            }
        }
        Loader {
            anchors.verticalCenter: parent.verticalCenter
            active: row.checked !== undefined
            visible: active
            sourceComponent: Switch {
                enabled: false
                checked: row.checked === true
                color: row.switchColor
            }
        }
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: row.leadsOn
            name: "chevron_right"
            size: 22
            color: Theme.textSecondaryColor
        }
    }
}
