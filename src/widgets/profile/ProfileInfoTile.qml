import QtQuick
import Kolta.Ui

// Something that is known of a person or a group, and below it what that is.
Pressable {
    id: tile

    property string icon
    property alias iconItem: iconPlace.data         // in place of the icon
    property alias value: words.text
    property alias valueColor: words.color
    property alias valueItem: valuePlace.data       // in place of the text
    property alias label: caption.text
    property bool isPressable: false                // else only what stands at its end
    default property alias trailing: end.data

    width: parent.width
    implicitHeight: lines.height + 20
    activeFocusOnTab: isPressable
    hasVeil: isPressable
    hasFocusRing: false
    Accessible.role: isPressable ? Accessible.Button : Accessible.StaticText
    Accessible.name: value
    Accessible.description: label

    Item {
        id: iconPlace
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        width: 22
        height: 22
    }
    Icon {
        anchors.fill: iconPlace
        visible: iconPlace.children.length === 0
        name: tile.icon
        size: 22
        color: Theme.textSecondaryColor
    }
    Column {
        id: lines
        x: 52
        anchors.verticalCenter: parent.verticalCenter
        width: end.x - x - (end.width > 0 ? 8 : 0)
        spacing: 2

        Label {
            id: words
            width: parent.width
            visible: text !== ""
            font.pixelSize: 16
            wrapMode: Text.Wrap
        }
        Item {
            id: valuePlace
            width: parent.width
            height: childrenRect.height
            visible: children.length > 0
        }
        Label {
            id: caption
            width: parent.width
            color: Theme.textSecondaryColor
            font.pixelSize: 12
            wrapMode: Text.Wrap
        }
    }
    Row {
        id: end
        anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
    }
}
