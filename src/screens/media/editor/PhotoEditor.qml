import QtQuick
import Kolta.Ui
import Kolta.Screens

// A photo over the whole window, and the tools that change it.
Popup {
    id: editor

    required property PhotoEditing editing
    property string task: ""                    // the tool that is at work
    readonly property var tasks: ({
        paint: { icon: "brush", text: Texts.drawing, panel: penPanel, tool: drawingPen },
        text: { icon: "text_fields", text: Texts.captionTool, panel: captionPanel },
        crop: { icon: "crop_rotate", text: Texts.cropping, panel: cropPanel, tool: photoCrop },
        tune: { icon: "tune", text: Texts.photoTuning, panel: tuningPanel },
        filter: { icon: "photo_filter", text: Texts.photoFilters, panel: filterPanel },
        blur: { icon: "blur_on", text: Texts.photoBlur, panel: blurPanel },
        emoji: { icon: "insert_emoticon", text: Texts.photoEmoji, panel: emojiPanel }
    })
    readonly property bool isWriting: task === "text" || task === "emoji"

    function begin(name) {
        if (name === "text")
            write()
        else if (name !== "emoji")
            editing.beginTool(name === "crop")
        if (name === "paint")
            drawingPen.shape = PenShape.Brush
        if (name === "crop")
            photoCrop.checkRatio()
        task = name
        if (!isWriting)
            stage.forceActiveFocus()
    }
    function write() {                          // anew, unless a text is chosen
        task = "text"
        textEntry.begin(captions.take())
    }
    function end(keepsWork) {
        if (task === "text")
            keepsWork ? captions.write(textEntry.written()) : captions.putBack()
        if (!isWriting) {
            if (keepsWork)
                stage.tool?.settle()
            else
                stage.tool?.abandon()
            editing.endTool(keepsWork)
        }
        task = ""
        stage.forceActiveFocus()
    }
    function finish() {
        if (task !== "")
            end(true)
        else
            editing.finish()
    }
    function leave() {
        if (editing.state === PhotoEditing.Saving)
            return                              // it is done in a moment, and the work would be lost
        if (task !== "")
            end(false)
        else if (editing.hasChanges)
            question.open()
        else
            editing.cancel()
    }
    function undo() {                           // also what is only begun
        if (stage.tool?.abandon())
            return
        editing.undo()
        captions.checkChosen()
        photoCrop.checkRatio()
    }
    function redo() {
        stage.tool?.abandon()
        editing.redo()
        captions.checkChosen()
        photoCrop.checkRatio()
    }
    function handleEscape() {
        if (stage.tool?.abandon())
            return
        if (task !== "")
            end(true)                           // the tool is left, not its work
        else if (captions.hasChosen)
            captions.leave()
        else
            leave()
    }

    objectName: "photoEditor"
    dimColor: EditorTheme.background
    fillsWindow: true
    closesOnPressOutside: false
    closesOnEscape: false
    onClosed: editing.cancel()                  // unless it has its result
    Component.onDestruction: editing.release()

    Connections {
        target: editor.editing
        function onOver() { editor.close() }
        function onSaveFailed() { AppToast.show(Texts.couldNotSaveFile, { isError: true }) }
    }
    PhotoPen {
        id: drawingPen
        color: EditorTheme.penColors[3]
        view: stage.view
    }
    PhotoCrop {
        id: photoCrop
        view: stage.view
    }
    PhotoCaptions {
        id: captions
        view: stage.view
        onTextWanted: editor.write()
    }
    FocusScope {
        anchors.fill: parent
        focus: true
        opacity: editor.shown
        Keys.onEscapePressed: editor.handleEscape()
        Keys.onPressed: event => {
            event.accepted = !editor.isWriting && (event.matches(StandardKey.Undo) || event.matches(StandardKey.Redo))
            if (event.accepted)
                event.matches(StandardKey.Undo) ? editor.undo() : editor.redo()
        }

        EditorStage {
            id: stage
            anchors { left: parent.left; right: parent.right; top: head.bottom; bottom: foot.top }
            focus: true
            editing: editor.editing
            tool: editor.task === "" ? captions : editor.tasks[editor.task].tool ?? null
            margin: editor.task === "crop" ? 28 : 12
            cursorShape: editor.task === "crop" ? photoCrop.cursorShape
                       : editor.task === "paint" && drawingPen.shape !== PenShape.Hand ? Qt.CrossCursor : Qt.ArrowCursor
            onDoubleClicked: {
                if (editor.task === "paint" && drawingPen.shape === PenShape.Polygon)
                    drawingPen.settle()
                else if (editor.task === "" && captions.isText)
                    editor.write()
            }

            CropFrame {
                anchors.fill: parent
                visible: editor.task === "crop"
                crop: photoCrop
            }
            CaptionHandles {
                visible: editor.task === "" && captions.hasChosen
                captions: captions
                onChangeWanted: editor.write()
            }
            PenTip {
                visible: editor.task === "paint" && drawingPen.shape !== PenShape.Hand && (stage.isPointedAt || stage.isByKeyboard)
                pen: drawingPen
            }
        }
        CaptionEntry {
            id: textEntry
            anchors.fill: stage
            visible: editor.task === "text"
            enabled: visible
            onFinished: editor.end(true)
        }
        EditorWait {
            anchors { left: parent.left; right: parent.right; top: head.bottom; bottom: parent.bottom }
            z: 1
            editing: editor.editing
        }
        EditorHead {
            id: head
            y: 32
            width: parent.width
            editing: editor.editing
            title: editor.task === "" ? "" : editor.tasks[editor.task].text
            hasSteps: !editor.isWriting
            canFinish: editor.editing.state === PhotoEditing.Ready && editor.task !== "emoji"
            onBackPressed: editor.leave()
            onUndoPressed: editor.undo()
            onRedoPressed: editor.redo()
            onFinished: editor.finish()
        }
        Rectangle {
            id: foot
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            height: panel.height + 8
            color: EditorTheme.background
            enabled: editor.editing.state === PhotoEditing.Ready

            Loader {
                id: panel
                anchors.horizontalCenter: parent.horizontalCenter
                width: parent.width
                sourceComponent: editor.task === "" ? taskStrip : editor.tasks[editor.task].panel
            }
        }
    }
    LeaveEditorDialog {
        id: question
        onConfirmed: editor.editing.cancel()
    }

    Component {
        id: taskStrip
        EditorStrip {
            Repeater {
                model: Object.keys(editor.tasks)

                EditorButton {
                    objectName: modelData + "Task"
                    icon: editor.tasks[modelData].icon
                    text: editor.tasks[modelData].text
                    onClicked: {
                        captions.leave()
                        editor.begin(modelData)
                    }
                }
            }
        }
    }
    Component {
        id: penPanel
        PenPanel { pen: drawingPen }
    }
    Component {
        id: captionPanel
        CaptionPanel { entry: textEntry }
    }
    Component {
        id: cropPanel
        CropPanel { crop: photoCrop }
    }
    Component {
        id: tuningPanel
        TuningPanel { editing: editor.editing }
    }
    Component {
        id: filterPanel
        FilterPanel { editing: editor.editing }
    }
    Component {
        id: blurPanel
        BlurPanel { editing: editor.editing }
    }
    Component {
        id: emojiPanel
        Item {
            height: Math.min(340, editor.height * 0.6)
            PhotoEmojiPanel {
                anchors.horizontalCenter: parent.horizontalCenter
                height: parent.height
                Component.onCompleted: forceActiveFocus()
                onPicked: emoji => {
                    editor.end(false)
                    captions.putEmoji(emoji)
                }
            }
        }
    }
}
