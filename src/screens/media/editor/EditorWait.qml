import QtQuick
import Kolta.Ui
import Kolta.Screens

// While a photo is opened or saved, and where it can't be.
Rectangle {
    id: wait

    required property PhotoEditing editing
    readonly property bool isBroken: editing.state === PhotoEditing.Unreadable

    visible: editing.state !== PhotoEditing.Ready
    color: Qt.alpha(EditorTheme.background, editing.state === PhotoEditing.Saving ? 0.6 : 1)

    PointerShield {
        anchors.fill: parent
    }
    Column {
        anchors.centerIn: parent
        spacing: 16

        Loader {
            anchors.horizontalCenter: parent.horizontalCenter
            active: wait.visible && !wait.isBroken
            visible: active
            sourceComponent: HoneycombLoader {
                size: 40
                colors: [EditorTheme.primary, EditorTheme.primary]
            }
        }
        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: wait.isBroken
            name: "broken_image"
            size: 48
            color: Qt.alpha(EditorTheme.content, 0.5)
        }
        Label {
            objectName: "editorState"
            anchors.horizontalCenter: parent.horizontalCenter
            text: wait.isBroken ? Texts.photoNotOpened
                : wait.editing.state === PhotoEditing.Saving ? Texts.applyingPhotoChanges : Texts.openingPhotoEditor
            color: EditorTheme.content
            font.pixelSize: 15
        }
    }
}
