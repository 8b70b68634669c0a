import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks whether a file shall go as it is.
Dialog {
    id: dialog

    property FilePicking picking            // null once its chat is closed
    property previewedFile file
    property string size

    title: Texts.sendFileQuestion
    onPickingChanged: if (picking === null) close()
    onAccepted: {
        close()
        if (picking)
            picking.sendDocument(file.path)
    }

    SendFileRow {
        x: -12                              // its tile stands below the title
        width: parent.width + 12
        leading: SendFileIcon {
            icon: dialog.file.icon
            tint: dialog.file.color
            color: Qt.alpha(tint, 0.15)
        }
        name: dialog.file.name
        sizeText: dialog.size
    }
    actions: [
        TextButton {
            objectName: "cancelButton"
            text: Texts.cancel
            onClicked: dialog.close()
        },
        TextButton {
            objectName: "confirmButton"
            text: Texts.send
            textColor: Theme.accentTextColor
            font.weight: 600
            onClicked: dialog.accepted()
        }
    ]
}
