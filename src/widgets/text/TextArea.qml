import QtQuick
import Kolta.Ui

// Several lines of input; scrolls when they need more than its height.
FocusScope {
    id: field

    property alias text: input.text
    property alias hint: hint.text
    property alias font: input.font
    property alias input: input
    property color color: Theme.inputFillColor
    property real radius: 12
    property real maximumHeight: 160
    readonly property real padding: 12
    signal textEdited()

    implicitWidth: 240
    implicitHeight: Math.min(maximumHeight, input.implicitHeight + 2 * padding)

    Rectangle {
        anchors.fill: parent
        radius: field.radius
        color: field.color
        border { width: input.activeFocus ? 1 : 0; color: Theme.primaryColor }
    }
    Flickable {
        id: view
        anchors { fill: parent; margins: field.padding }
        contentHeight: input.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height

        TextEdit {
            id: input

            property string known               // to tell the user's changes from the program's

            width: view.width
            height: Math.max(implicitHeight, view.height)
            focus: true
            activeFocusOnTab: field.enabled
            color: Theme.foregroundColor
            selectionColor: Theme.selectionColor
            selectedTextColor: Theme.foregroundColor
            selectByMouse: true
            wrapMode: TextEdit.Wrap
            textFormat: TextEdit.PlainText
            font.pixelSize: 15
            cursorDelegate: Caret { target: input }
            onTextChanged: if (activeFocus) field.textEdited()
            onCursorRectangleChanged: {
                if (cursorRectangle.y < view.contentY)
                    view.contentY = cursorRectangle.y
                else if (cursorRectangle.y + cursorRectangle.height > view.contentY + view.height)
                    view.contentY = cursorRectangle.y + cursorRectangle.height - view.height
            }
            Text {
                id: hint
                width: parent.width
                visible: input.length === 0 && input.preeditText === ""
                color: Theme.textSecondaryColor
                font: input.font
                elide: Text.ElideRight
                textFormat: Text.PlainText
            }
        }
        ScrollBar { target: view }
    }
    EditMenuArea {
        anchors.fill: parent
        target: input
    }
}
