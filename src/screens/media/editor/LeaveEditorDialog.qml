import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks before the work on a photo is given up.
Dialog {
    id: dialog

    signal confirmed()

    color: EditorTheme.surface
    titleColor: EditorTheme.content
    dimColor: Qt.alpha("black", 0.54)
    title: Texts.closePhotoEditorQuestion

    Label {
        width: parent.width
        text: Texts.photoChangesAreLost
        color: Qt.alpha(EditorTheme.content, 0.7)
        font.pixelSize: 15
        wrapMode: Text.Wrap
    }
    actions: [
        TextButton {
            objectName: "stayInEditor"
            text: Texts.stayInPhotoEditor
            textColor: EditorTheme.content
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "closeEditor"
            text: Texts.closePhotoEditor
            color: Theme.dangerColor
            textColor: "white"
            onClicked: {
                dialog.close()
                dialog.confirmed()
            }
        }
    ]
}
