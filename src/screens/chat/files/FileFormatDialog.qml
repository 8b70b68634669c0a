import QtQuick
import Kolta.Ui

// Asks whether files of a kind are to be opened at all.
Dialog {
    id: dialog

    required property string format
    property bool isRemembered: false
    signal confirmed(bool isRemembered)

    maximumWidth: 360
    onAccepted: {
        close()
        confirmed(isRemembered)
    }

    Row {
        width: parent.width
        spacing: 12

        Icon {
            id: sign
            name: "warning"
            size: 28
            color: Theme.warningColor
        }
        Flow {
            width: parent.width - sign.width - 12
            anchors.verticalCenter: parent.verticalCenter
            spacing: 5

            Label {
                text: Texts.fileHasFormat
                font.pixelSize: 16
            }
            Label {
                width: Math.min(implicitWidth, parent.width)
                objectName: "fileFormat"
                text: "." + dialog.format
                font { pixelSize: 16; weight: 700 }
            }
        }
    }
    Label {
        width: parent.width
        text: Texts.openFileQuestion
        color: Theme.textSecondaryColor
        font.pixelSize: 15
        wrapMode: Text.Wrap
    }
    Item {
        width: parent.width
        height: box.height

        CheckBox {
            id: box
            objectName: "rememberBox"
            x: -8
            checked: dialog.isRemembered
            Accessible.name: Texts.rememberForFormat
            onToggled: dialog.isRemembered = !dialog.isRemembered
        }
        Label {
            anchors { left: box.right; leftMargin: 4; right: parent.right; verticalCenter: parent.verticalCenter }
            text: Texts.rememberForFormat
            font.pixelSize: 15

            ClickHandler { onTapped: dialog.isRemembered = !dialog.isRemembered }
        }
    }
    Row {
        width: parent.width
        spacing: 12

        Button {
            objectName: "cancelButton"
            width: (parent.width - 12) / 2
            text: Texts.cancel
            onClicked: dialog.close()
        }
        Button {
            objectName: "confirmButton"
            width: (parent.width - 12) / 2
            text: Texts.open
            color: Theme.accentColor
            textColor: Theme.onAccentColor
            onClicked: dialog.accepted()
        }
    }
}
