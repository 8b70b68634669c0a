import QtQuick
import Kolta.Ui
import Kolta.Screens

// Above the photo: the way back, the steps, and the button that is pressed last.
Rectangle {
    id: head

    property PhotoEditing editing
    property string title                       // of the tool that is at work; "" = none is
    property bool hasSteps: true
    property bool canFinish: true
    signal backPressed()
    signal undoPressed()
    signal redoPressed()
    signal finished()

    implicitHeight: 52
    color: EditorTheme.background

    EditorButton {
        id: backButton
        objectName: "leaveEditor"
        anchors { left: parent.left; leftMargin: 6; verticalCenter: parent.verticalCenter }
        hasText: false
        icon: head.title === "" ? "close" : "arrow_back"
        text: head.title === "" ? Texts.closePhotoEditor : Texts.photoBack
        onClicked: head.backPressed()
    }
    Label {
        objectName: "editorTitle"
        anchors { left: backButton.right; leftMargin: 6; right: steps.left; rightMargin: 6; verticalCenter: parent.verticalCenter }
        text: head.title
        color: EditorTheme.content
        font { pixelSize: 17; weight: 600 }
    }
    Row {
        id: steps
        anchors { right: doneButton.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
        visible: head.hasSteps

        EditorButton {
            objectName: "undoEdit"
            enabled: head.editing.canUndo
            hasText: false
            icon: "undo"
            text: Texts.photoUndo
            onClicked: head.undoPressed()
        }
        EditorButton {
            objectName: "redoEdit"
            enabled: head.editing.canRedo
            hasText: false
            icon: "redo"
            text: Texts.photoRedo
            onClicked: head.redoPressed()
        }
    }
    Button {
        id: doneButton
        objectName: "finishEdit"
        anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
        implicitWidth: contentWidth + 28
        implicitHeight: 34
        radius: 17
        enabled: head.canFinish
        text: Texts.photoDone
        font.pixelSize: 14
        color: EditorTheme.primary
        textColor: EditorTheme.onPrimary
        onClicked: head.finished()
    }
}
