import QtQuick
import Kolta.Ui
import Kolta.Screens

// The user's name, which becomes a field when it is clicked.
ProfileInfoTile {
    id: tile

    required property OwnAccount me
    required property ProfileEditing editing
    property bool isEdited: false

    function endEditing() {
        const hadKeyboard = field.activeFocus || save.activeFocus || cancel.activeFocus
        isEdited = false
        if (hadKeyboard)
            forceActiveFocus()
    }

    objectName: "nameRow"
    icon: "person_outline"
    value: isEdited ? "" : me.name
    label: Texts.name
    isPressable: !isEdited
    onClicked: {
        if (isEdited)
            return
        field.text = me.name
        field.visible = true
        field.forceActiveFocus()            // first: what has the keyboard can't leave the order of Tab
        isEdited = true
    }
    onIsEditedChanged: field.visible = isEdited
    Keys.onEscapePressed: event => {
        event.accepted = isEdited
        if (isEdited)
            endEditing()
    }

    valueItem: TextInput {
        id: field
        objectName: "nameField"
        width: parent.width
        height: visible ? implicitHeight : 0
        visible: false
        clip: true
        activeFocusOnTab: true
        color: Theme.foregroundColor
        selectionColor: Theme.selectionColor
        selectedTextColor: Theme.foregroundColor
        selectByMouse: true
        font.pixelSize: 16
        cursorDelegate: Caret { target: field }
        Accessible.role: Accessible.EditableText
        Accessible.name: Texts.name
        Keys.onReturnPressed: event => { if (!event.isAutoRepeat) tile.editing.saveName(text) }
        Keys.onEnterPressed: event => { if (!event.isAutoRepeat) tile.editing.saveName(text) }

        EditMenuArea {
            anchors.fill: parent
            target: field
        }
    }

    Connections {
        target: tile.editing
        function onNameSaved(name) {        // who has typed on meanwhile isn't done
            if (field.text.trim() === name)
                tile.endEditing()
        }
    }
    ProfileChevron {
        visible: !tile.isEdited
    }
    ProfileTrailingIcon {
        id: save
        objectName: "saveName"
        visible: tile.isEdited
        icon: "check"
        label: Texts.save
        onClicked: tile.editing.saveName(field.text)
    }
    ProfileTrailingIcon {
        id: cancel
        objectName: "cancelName"
        visible: tile.isEdited
        icon: "close"
        label: Texts.cancel
        onClicked: tile.endEditing()
    }
}
