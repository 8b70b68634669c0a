import QtQuick
import Kolta.Ui
import Kolta.Screens

// Around the text or emoji that is chosen.
Item {
    id: handles

    required property PhotoCaptions captions
    readonly property real gap: 6
    signal changeWanted()

    component Handle: Pressable {
        property alias icon: picture.name
        property string text

        width: 28
        height: 28
        radius: 14
        hasVeil: false
        rotation: -handles.rotation
        Accessible.role: Accessible.Button
        Accessible.name: text

        Rectangle {
            anchors.fill: parent
            radius: 14
            color: EditorTheme.surface
            border { width: 1; color: Qt.alpha(EditorTheme.content, parent.isHovered ? 0.9 : 0.5) }
        }
        Icon {
            id: picture
            anchors.centerIn: parent
            size: 16
            color: EditorTheme.content
        }
        Tip {
            text: parent.text
        }
    }

    visible: captions.hasChosen
    x: captions.center.x - width / 2
    y: captions.center.y - height / 2
    width: captions.size.width + 2 * gap
    height: captions.size.height + 2 * gap
    rotation: captions.angle

    Rectangle {
        anchors.fill: parent
        radius: 4
        color: "transparent"
        border { width: 1; color: Qt.alpha(EditorTheme.content, 0.8) }
    }
    Handle {
        objectName: "removeCaption"
        x: -width / 2
        y: -height / 2
        icon: "close"
        text: Texts.removeCaption
        onClicked: handles.captions.remove()
    }
    Handle {
        objectName: "changeCaption"
        x: parent.width - width / 2
        y: -height / 2
        visible: handles.captions.isText
        icon: "edit"
        text: Texts.changeCaption
        onClicked: handles.changeWanted()
    }
    Handle {
        objectName: "turnCaption"
        x: parent.width - width / 2
        y: parent.height - height / 2
        activeFocusOnTab: false                 // Page Up and plus do it from the photo
        icon: "sync"
        text: Texts.turnCaption

        MouseArea {
            anchors.fill: parent
            preventStealing: true
            cursorShape: Qt.SizeFDiagCursor
            onPressed: mouse => handles.captions.pressHandle(mapToItem(handles.parent, mouse.x, mouse.y))
            onPositionChanged: mouse => handles.captions.moveHandle(mapToItem(handles.parent, mouse.x, mouse.y))
            onReleased: handles.captions.release()
            onCanceled: handles.captions.release()
        }
    }
}
