import QtQuick
import Kolta.Ui

// Several lines of input; scrolls when they need more than its height.
FocusScope {
    id: field

    property string text
    property alias hint: hint.text
    property alias font: input.font
    property alias input: input
    property color color: Theme.inputFillColor
    property real radius: 12
    property real maximumHeight: 160
    property real padding: 8                    // above and below
    property bool hasOutline: true              // where the keyboard is
    signal textEdited()                         // by the user, not by the program

    implicitWidth: 240
    implicitHeight: Math.min(maximumHeight, input.implicitHeight + 2 * padding)
    onTextChanged: if (input.text !== text) input.text = text
    Accessible.role: Accessible.EditableText
    Accessible.name: hint.text

    Rectangle {
        anchors.fill: parent
        radius: field.radius
        color: field.color
        border { width: field.hasOutline && input.activeFocus ? 1 : 0; color: Theme.primaryColor }
    }
    Flickable {
        id: view
        anchors { fill: parent; leftMargin: 12; rightMargin: 12; topMargin: field.padding; bottomMargin: field.padding }
        contentHeight: input.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height

        TextEdit {
            id: input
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
            font.pixelSize: 16
            cursorDelegate: Caret { target: input }
            onTextChanged: {
                if (field.text === text)
                    return
                field.text = text
                field.textEdited()
            }
            onCursorRectangleChanged: {
                const below = cursorRectangle.y + cursorRectangle.height - view.height
                view.contentY = Math.max(below, Math.min(view.contentY, cursorRectangle.y))
            }
            TextWheel {
                view: view
                lineHeight: input.cursorRectangle.height
            }
            Label {
                id: hint
                width: parent.width
                visible: input.length === 0 && input.preeditText === ""
                color: Theme.textSecondaryColor
                font.pixelSize: 14
            }
        }
        ScrollBar { target: view }
    }
    EditMenuArea {
        anchors.fill: parent
        target: input
    }
}
