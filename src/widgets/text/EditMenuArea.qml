import QtQuick
import Kolta.Ui

// Gives a TextInput or TextEdit its context menu, under the pointer or from the keyboard's menu key.
MouseArea {
    id: area

    required property Item target
    property var editor: target                 // cuts, copies and pastes
    property var canPaste: () => target.canPaste        // asked once the menu is open: it looks into the clipboard
    property var paste: () => editor.paste()
    readonly property bool isSecret: target.echoMode !== undefined && target.echoMode !== TextInput.Normal

    function openMenu(x, y) {
        target.persistentSelection = true       // or it is lost with the focus
        target.forceActiveFocus()
        menu.active = true
        menu.item.openAt(area, x, y)
    }

    acceptedButtons: Qt.RightButton
    cursorShape: Qt.IBeamCursor
    onPressed: mouse => openMenu(mouse.x, mouse.y)

    Connections {
        target: area.target.Keys
        function onPressed(event) {
            if (event.key !== Qt.Key_Menu)
                return
            event.accepted = true
            area.openMenu(area.target.cursorRectangle.x, area.target.cursorRectangle.y + area.target.cursorRectangle.height)
        }
    }
    Loader {
        id: menu
        active: false
        sourceComponent: Menu {
            onGone: area.target.persistentSelection = false

            MenuItem {
                objectName: "cutItem"
                icon: "content_cut"
                text: Texts.cut
                enabled: area.target.selectedText !== "" && !area.isSecret && !area.target.readOnly
                onClicked: area.editor.cut()
            }
            MenuItem {
                objectName: "copyItem"
                icon: "content_copy"
                text: Texts.copy
                enabled: area.target.selectedText !== "" && !area.isSecret
                onClicked: area.editor.copy()
            }
            MenuItem {
                objectName: "pasteItem"
                icon: "content_paste"
                text: Texts.paste
                enabled: area.canPaste() && !area.target.readOnly
                onClicked: area.paste()
            }
            MenuItem {
                objectName: "selectAllItem"
                icon: "select_all"
                text: Texts.selectAll
                enabled: area.target.length > 0
                onClicked: area.target.selectAll()
            }
        }
    }
}
