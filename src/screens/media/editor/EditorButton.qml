import QtQuick
import Kolta.Ui
import Kolta.Screens

// One of the editor's tools: an icon, and below it what it is called, or a tip that says so.
Pressable {
    id: button

    property string icon
    property string text
    property bool hasText: true
    property bool isChosen: false
    property color color: isChosen ? EditorTheme.primary : EditorTheme.content
    default property alias sign: place.data         // in place of the icon

    implicitWidth: hasText ? Math.max(64, label.implicitWidth + 12) : 40
    implicitHeight: hasText ? 54 : 40
    radius: hasText ? 12 : height / 2
    hasVeil: false
    opacity: enabled ? 1 : 0.35
    Accessible.role: Accessible.Button
    Accessible.name: text
    Accessible.checked: isChosen

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: Qt.alpha(EditorTheme.content, button.isPressed ? 0.14 : 0.08)
        visible: button.enabled && (button.isPressed || button.isHovered)
    }
    Item {
        id: place
        anchors.horizontalCenter: parent.horizontalCenter
        y: button.hasText ? 7 : (parent.height - height) / 2
        width: 24
        height: 24

        Icon {
            name: button.icon
            color: button.color
        }
    }
    Label {
        id: label
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: button.height < 54 ? (button.height - height) / 2 : 6 }
        width: Math.min(implicitWidth, button.width - 4)
        visible: button.hasText
        text: button.text
        color: button.color
        font.pixelSize: 11
    }
    Tip {
        text: button.hasText ? "" : button.text
    }
}
