import QtQuick
import Kolta.Ui

// Asks what the destination is called, and how near to it the chat is to be told.
Dialog {
    id: dialog

    property var radii
    property int radiusM                    // 0 = it isn't told
    signal chosen(string name, int radiusM)

    function ask(title, metres) {
        name.text = title
        radiusM = metres
        open()
        if (title === "")
            name.forceActiveFocus()
    }

    objectName: "destinationDialog"
    title: Texts.placeWhereTo
    onAccepted: {
        if (!isOpen)
            return
        close()
        chosen(name.text, radiusM)
    }

    TextField {
        id: name
        objectName: "destinationName"
        width: parent.width
        height: 44
        hint: Texts.placeNameHint
        onAccepted: dialog.accepted()
    }
    Label {
        width: parent.width
        topPadding: 4
        text: Texts.placeWarnWhen
        color: Theme.textSecondaryColor
        font.pixelSize: 13
        wrapMode: Text.Wrap
    }
    Flow {
        width: parent.width
        spacing: 8

        Repeater {
            model: dialog.radii

            TextButton {
                required property var modelData
                readonly property bool isChosen: modelData.metres === dialog.radiusM

                objectName: "radius" + modelData.metres
                implicitHeight: 32
                radius: 16
                text: modelData.label
                color: isChosen ? Theme.accentColor : Theme.cardColor
                textColor: isChosen ? Theme.onAccentColor : Theme.foregroundColor
                Accessible.role: Accessible.RadioButton
                Accessible.checked: isChosen
                onClicked: dialog.radiusM = modelData.metres
            }
        }
    }
    actions: [
        TextButton {
            objectName: "cancelButton"
            text: Texts.placeCancel
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "confirmButton"
            text: Texts.placeOk
            color: Theme.accentColor
            textColor: Theme.onAccentColor
            onClicked: dialog.accepted()
        }
    ]
}
