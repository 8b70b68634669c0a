import QtQuick
import Kolta.Ui
import Kolta.Screens

// A picture or a film in a grid.
Pressable {
    id: cell

    required property sharedItem record
    property bool tellsLength: false
    property bool isSelecting: false
    property bool isSelected: false
    signal marked()                         // held, or by the right button, or by the menu key

    hasVeil: false
    hasFocusRing: false
    acceptedButtons: Qt.LeftButton | Qt.RightButton
    Accessible.role: Accessible.Button
    Accessible.name: record.isVideo ? Texts.video : Texts.personPhoto
    Accessible.checkable: isSelecting
    Accessible.checked: isSelected
    Keys.onMenuPressed: marked()
    canBeHeld: true
    onHeld: marked()
    onRightClicked: marked()

    Rectangle {
        anchors.fill: parent
        color: Qt.alpha(Theme.textSecondaryColor, 0.18)
    }
    CachedImage {
        id: picture
        anchors.fill: parent
        url: cell.record.pictureUrl
        cacheKey: cell.record.pictureKey
        sourceSize: Qt.size(212, 212)       // a column of the widest page: no resizing reads it anew
    }
    Loader {
        anchors.centerIn: parent
        active: picture.url === "" || picture.status === Image.Error
        sourceComponent: Icon {
            name: picture.url !== "" ? "broken_image" : cell.record.isVideo ? "videocam" : "image"
            size: 28
            color: Qt.alpha(Theme.textSecondaryColor, 0.6)
        }
    }
    Loader {
        anchors { left: parent.left; bottom: parent.bottom; margins: 6 }
        active: cell.record.isVideo
        sourceComponent: Rectangle {
            width: length.x + (length.text !== "" ? length.width + 6 : 2)
            height: 20
            radius: 10
            color: Qt.alpha("black", 0.55)

            Icon {
                x: 2
                y: 2
                name: "play_arrow"
                size: 16
                color: "white"
            }
            Label {
                id: length
                x: 18
                anchors.verticalCenter: parent.verticalCenter
                text: cell.tellsLength ? cell.record.length : ""
                color: "white"
                font { pixelSize: 11; weight: 500 }
            }
        }
    }
    Rectangle {
        readonly property bool hasKeyboard: cell.activeFocus && KeyboardFocus.isShown

        anchors.fill: parent
        visible: cell.isSelected || cell.isHovered || hasKeyboard
        color: Qt.alpha("black", cell.isSelected ? 0.28 : cell.isPressed ? 0.16 : 0.08)
        border { width: cell.isSelected || hasKeyboard ? 2.5 : 0; color: hasKeyboard ? Theme.foregroundColor : Theme.accentColor }
    }
    Loader {
        anchors { right: parent.right; top: parent.top; margins: 6 }
        active: cell.isSelecting
        sourceComponent: Rectangle {
            width: 24
            height: 24
            radius: 12
            color: cell.isSelected ? Theme.accentColor : Qt.alpha("black", 0.26)
            border { width: 1.5; color: "white" }

            Icon {
                anchors.centerIn: parent
                visible: cell.isSelected
                name: "check"
                size: 16
                color: Theme.onAccentColor
            }
        }
    }
}
