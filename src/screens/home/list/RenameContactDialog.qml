import QtQuick
import Kolta.Ui
import Kolta.Screens

// Gives another person a name of the user's own.
Dialog {
    id: dialog

    property var userId
    property string ownName
    readonly property bool hasNickname: name.nickname !== ""

    title: Texts.renameContact
    onOpened: field.input.forceActiveFocus()

    ContactName {
        id: name
        userId: dialog.userId
        ownName: dialog.ownName
        onSaved: dialog.close()
    }
    TextField {
        id: field
        objectName: "contactNameField"
        width: parent.width
        implicitHeight: 48
        color: Theme.cardColor
        hasOutline: false
        text: name.nickname
        hint: dialog.ownName
        hintSize: 16
        hintColor: Qt.alpha(Theme.textSecondaryColor, 0.5)
        onAccepted: name.save(text)

        IconButton {
            objectName: "clearContactName"
            visible: field.text !== ""
            width: 36
            height: 36
            icon: "close"
            iconSize: 18
            label: Texts.clearSearchField
            color: Theme.textSecondaryColor
            onClicked: {
                field.text = ""
                field.input.forceActiveFocus()
            }
        }
    }
    Label {
        width: parent.width
        visible: dialog.hasNickname
        text: Texts.originalName + ": " + dialog.ownName
        color: Theme.textSecondaryColor
        opacity: 0.7
        font.pixelSize: 13
    }
    actions: [
        TextButton {
            objectName: "resetContactName"
            visible: dialog.hasNickname
            enabled: !name.isSaving
            text: Texts.resetName
            textColor: Theme.textSecondaryColor
            onClicked: name.remove()
        },
        TextButton {
            objectName: "cancelContactName"
            text: Texts.cancel
            textColor: Theme.textSecondaryColor
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "saveContactName"
            isBusy: name.isSaving
            text: Texts.save
            textColor: Theme.accentTextColor
            font.weight: 600
            onClicked: name.save(field.text)
        }
    ]
}
