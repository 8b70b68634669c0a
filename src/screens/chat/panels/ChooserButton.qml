import QtQuick
import Kolta.Ui
import Kolta.Screens

// Beside the composer's text: shows a chooser above itself while the pointer is there, and puts it beside the conversation
// when it is pressed.
Pressable {
    id: opener

    required property Chooser chooser
    required property Component content     // of the chooser while it floats
    property string icon
    property bool isFilled: false           // the icon; its outline is drawn
    property string label
    readonly property color color: chooser.isDocked ? Theme.secondaryColor : Theme.textSecondaryColor

    implicitWidth: 30
    implicitHeight: 30
    radius: 15
    pressMeaning: chooser.isDocked
    Accessible.role: Accessible.Button
    Accessible.name: label
    onIsHoveredChanged: chooser.setOnButton(isHovered && !LastTap.isAt(pointer()))      // a dialog lay over it
    onClicked: chooser.toggle()

    Icon {
        anchors.centerIn: parent
        visible: !opener.isFilled
        name: opener.icon
        size: 22
        color: opener.color
    }
    Loader {
        anchors.centerIn: parent
        active: opener.isFilled
        sourceComponent: OutlinedIcon {
            name: opener.icon
            size: 22
            color: opener.color
        }
    }
    Loader {
        active: opener.chooser.isFloating
        sourceComponent: FloatingChooser {
            button: opener
            chooser: opener.chooser
            content: opener.content
        }
    }
}
