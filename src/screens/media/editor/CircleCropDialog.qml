import QtQuick
import Kolta.Ui
import Kolta.Screens

// Cuts a photo for an avatar.
Popup {
    id: dialog

    required property PhotoEditing editing

    objectName: "circleCropDialog"
    dimColor: EditorTheme.background
    fillsWindow: true
    closesOnPressOutside: false
    onClosed: editing.cancel()                  // unless it has its result
    Component.onDestruction: editing.release()
    Keys.onReturnPressed: editing.finish()
    Keys.onEnterPressed: editing.finish()

    Connections {
        target: dialog.editing
        function onOver() { dialog.close() }
        function onStateChanged() {
            if (dialog.editing.state !== PhotoEditing.Ready || square.ratio === PhotoCrop.Square)
                return
            dialog.editing.beginTool(true)
            square.ratio = PhotoCrop.Square
        }
        function onSaveFailed() { AppToast.show(Texts.couldNotSaveFile, { isError: true }) }
    }
    PhotoCrop {
        id: square
        view: stage.view
    }
    FocusScope {
        anchors.fill: parent
        focus: true
        opacity: dialog.shown

        Rectangle {
            id: bar
            y: 32
            width: parent.width
            height: 52
            color: "black"

            TextButton {
                id: cancelButton
                objectName: "cancelCrop"
                anchors { left: parent.left; leftMargin: 8; verticalCenter: parent.verticalCenter }
                text: Texts.cancelAvatarCropping
                textColor: EditorTheme.content
                onClicked: dialog.close()
            }
            Label {
                anchors { left: cancelButton.right; right: turnButton.left; margins: 8; verticalCenter: parent.verticalCenter }
                horizontalAlignment: Text.AlignHCenter
                text: Texts.avatarCropping
                color: EditorTheme.content
                font { pixelSize: 16; weight: 600 }
                fontSizeMode: Text.HorizontalFit            // in a narrow window
                minimumPixelSize: 12
            }
            EditorButton {
                id: turnButton
                objectName: "turnAvatar"
                anchors { right: doneButton.left; rightMargin: 4; verticalCenter: parent.verticalCenter }
                hasText: false
                icon: "rotate_90_degrees_cw"
                text: Texts.turnPhoto
                onClicked: square.turn(1)
            }
            TextButton {
                id: doneButton
                objectName: "finishCrop"
                anchors { right: parent.right; rightMargin: 8; verticalCenter: parent.verticalCenter }
                text: Texts.photoDone
                textColor: EditorTheme.primary
                onClicked: dialog.editing.finish()
            }
        }
        EditorStage {
            id: stage
            anchors { left: parent.left; right: parent.right; top: bar.bottom; bottom: parent.bottom }
            focus: true
            editing: dialog.editing
            tool: square
            margin: 28
            cursorShape: square.cursorShape

            CropFrame {
                anchors.fill: parent
                crop: square
                isRound: true
            }
        }
        EditorWait {
            anchors.fill: stage
            editing: dialog.editing
        }
    }
}
