import QtQuick
import Kolta.Ui

// One line of input.
FocusScope {
    id: field

    property alias text: input.text
    property alias hint: hint.text
    property alias font: input.font
    property alias hintSize: hint.font.pixelSize
    property alias hintFont: hint.font
    property alias horizontalAlignment: input.horizontalAlignment
    property alias hintColor: hint.color
    property alias input: input                 // for what a TextInput offers beyond this
    property alias maximumLength: input.maximumLength
    property alias validator: input.validator
    property alias inputMethodHints: input.inputMethodHints
    property alias readOnly: input.readOnly
    property string icon
    property bool isPassword: false
    property bool isRevealed: false             // the password is readable
    property bool hasError: false
    property color color: Theme.inputFillColor
    property real radius: 12
    property bool hasOutline: true              // where the keyboard is; an error has one anyway
    default property alias trailing: trailingRow.data
    signal textEdited()                         // by the user, not by the program
    signal accepted()                           // Enter

    implicitWidth: 240
    implicitHeight: 40
    Accessible.role: Accessible.EditableText
    Accessible.name: hint.text

    Rectangle {
        anchors.fill: parent
        radius: field.radius
        color: field.color
        border { width: field.hasError || field.hasOutline && input.activeFocus ? 1 : 0; color: field.hasError ? Theme.errorColor : Theme.primaryColor }
    }
    Icon {
        id: leading
        anchors { left: parent.left; leftMargin: 12; verticalCenter: parent.verticalCenter }
        visible: field.icon !== ""
        name: field.icon
        size: 20
        color: hint.color
    }
    Item {
        id: line
        anchors {
            left: parent.left; leftMargin: leading.visible ? 40 : 12
            right: trailingRow.left; rightMargin: trailingRow.width > 0 ? 4 : 12
            top: parent.top; bottom: parent.bottom
        }
        clip: true

        Label {
            id: hint
            anchors { left: parent.left; leftMargin: 3; right: parent.right; verticalCenter: parent.verticalCenter }
            visible: input.length === 0 && input.preeditText === ""
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            horizontalAlignment: input.horizontalAlignment
        }
        TextInput {
            id: input

            property bool isMending: false

            // They were pasted, and nobody sees them: with one at its end, a password is wrong. Only they are exchanged:
            // to set `text` would end the binding of whoever uses the field.
            function takeOutBreaks() {
                const pasted = text, first = pasted.search(/[\r\n]/)
                if (first < 0)
                    return
                const end = Math.max(pasted.lastIndexOf("\r"), pasted.lastIndexOf("\n")) + 1
                const line = pasted.replace(/^[\r\n]+|[\r\n]+$/g, "").replace(/[\r\n]+/g, " ")
                isMending = true
                remove(first, end)
                insert(first, line.slice(first, line.length - (pasted.length - end)))
                isMending = false
            }

            function scroll() {
                if (activeFocus)
                    ensureVisible(cursorPosition)
                else if (!persistentSelection)              // else its menu has the keyboard, and is about what is seen
                    ensureVisible(0)                        // who only reads sees the beginning
            }

            anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter }
            focus: true
            activeFocusOnTab: field.enabled
            color: Theme.foregroundColor
            selectionColor: Theme.selectionColor
            selectedTextColor: color
            selectByMouse: true
            font.pixelSize: 16
            echoMode: field.isPassword && !field.isRevealed ? TextInput.Password : TextInput.Normal
            passwordCharacter: "•"
            rightPadding: hint.visible && horizontalAlignment === TextInput.AlignHCenter ? hint.contentWidth + 6 : 0     // the cursor stands before it
            cursorDelegate: Caret { target: input }
            onActiveFocusChanged: Qt.callLater(scroll)
            onTextChanged: Qt.callLater(scroll)
            onTextEdited: {
                if (isMending)
                    return
                takeOutBreaks()
                field.textEdited()
            }
            onAccepted: field.accepted()
        }
    }
    Row {
        id: trailingRow
        anchors { right: parent.right; rightMargin: width > 0 ? 4 : 0; verticalCenter: parent.verticalCenter }
        IconButton {
            objectName: "revealButton"
            visible: field.isPassword
            width: 36
            height: 36
            icon: field.isRevealed ? "visibility_off" : "visibility"
            iconSize: 20
            label: field.isRevealed ? Texts.hidePassword : Texts.showPassword
            color: Theme.textSecondaryColor
            activeFocusOnTab: !input.activeFocus        // Tab goes on to the next field, Shift+Tab comes by here
            onClicked: field.isRevealed = !field.isRevealed
        }
    }
    EditMenuArea {
        anchors.fill: line
        target: input
    }
}
