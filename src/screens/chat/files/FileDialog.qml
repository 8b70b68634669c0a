import QtQuick
import Kolta.Ui
import Kolta.Screens

// What is to be done with a document.
Dialog {
    id: dialog

    required property fileCard file
    signal openChosen()
    signal keepChosen()

    maximumWidth: 340
    onAccepted: {
        close()
        openChosen()
    }

    Icon {
        anchors.horizontalCenter: parent.horizontalCenter
        name: "insert_drive_file"
        size: 48
        color: Theme.accentColor
    }
    Column {
        width: parent.width
        bottomPadding: 8

        Label {
            width: parent.width
            objectName: "fileName"
            text: dialog.file.name
            font { pixelSize: 16; weight: 600 }
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            maximumLineCount: 3
        }
        Label {
            width: parent.width
            text: dialog.file.size === "" ? "" : "(" + dialog.file.size + ")"
            color: Theme.textSecondaryColor
            font.pixelSize: 13
            horizontalAlignment: Text.AlignHCenter
        }
    }
    Button {
        objectName: "openFileButton"
        width: parent.width
        text: Texts.openFile
        icon: "open_in_new"
        color: Theme.accentColor
        textColor: Theme.onAccentColor
        onClicked: dialog.accepted()
    }
    Button {
        objectName: "keepFileButton"
        width: parent.width
        text: Texts.keepFile
        icon: "file_download"
        color: "transparent"
        onClicked: {
            dialog.close()
            dialog.keepChosen()
        }

        Rectangle {
            anchors.fill: parent
            radius: parent.radius
            color: "transparent"
            border { width: 1; color: Theme.textSecondaryColor }
        }
    }
    Button {
        objectName: "leaveFileButton"
        width: parent.width
        text: Texts.leaveAsItIs
        color: "transparent"
        textColor: Theme.secondaryColor
        onClicked: dialog.close()
    }
}
