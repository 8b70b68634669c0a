import QtQuick
import Kolta.Ui
import Kolta.Screens

// Cuts a photo, and does nothing else to it.
Popup {
    id: dialog

    required property PhotoEditing editing
    property alias title: title.text
    property int ratio                          // of PhotoCrop, to begin with
    property bool isRound: false                // then the ratio stays
    property bool hasBegun: false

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
            if (dialog.editing.state !== PhotoEditing.Ready || dialog.hasBegun)
                return
            dialog.hasBegun = true
            dialog.editing.beginTool(true)
            cut.ratio = dialog.ratio
        }
        function onSaveFailed() { AppToast.show(Texts.couldNotSaveFile, { isError: true }) }
    }
    PhotoCrop {
        id: cut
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
                id: title

                readonly property real beside: 8 + Math.max(cancelButton.x + cancelButton.width,
                                                            bar.width - (turnButton.visible ? turnButton.x : doneButton.x))

                anchors { left: parent.left; right: parent.right; margins: beside; verticalCenter: parent.verticalCenter }
                horizontalAlignment: Text.AlignHCenter
                color: EditorTheme.content
                font { pixelSize: 16; weight: 600 }
                fontSizeMode: Text.HorizontalFit            // in a narrow window
                minimumPixelSize: 12
            }
            EditorButton {
                id: turnButton
                objectName: "turnAvatar"
                anchors { right: doneButton.left; rightMargin: 4; verticalCenter: parent.verticalCenter }
                visible: dialog.isRound
                hasText: false
                icon: "rotate_90_degrees_cw"
                text: Texts.turnPhoto
                onClicked: cut.turn(1)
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
            anchors { left: parent.left; right: parent.right; top: bar.bottom; bottom: tools.top }
            focus: true
            editing: dialog.editing
            tool: cut
            margin: 28
            cursorShape: cut.cursorShape

            CropFrame {
                anchors.fill: parent
                crop: cut
                isRound: dialog.isRound
            }
        }
        Loader {
            id: tools
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            active: !dialog.isRound
            sourceComponent: CropPanel {
                crop: cut
                hasRatios: true
                bottomPadding: 8
            }
        }
        EditorWait {
            anchors { left: parent.left; right: parent.right; top: bar.bottom; bottom: parent.bottom }
            editing: dialog.editing
        }
    }
}
