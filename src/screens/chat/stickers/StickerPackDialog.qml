import QtQuick
import Kolta.Ui
import Kolta.Screens

// To which pack a sticker belongs, and whether the account has it.
Dialog {
    id: dialog

    required property stickerPackCard pack
    signal installChosen()

    maximumWidth: 260
    dimColor: Qt.alpha("black", 0.54)
    onAccepted: {
        close()
        if (!pack.isInstalled)
            installChosen()
    }

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 64
        height: 64

        RoundedImage {
            id: preview
            anchors.fill: parent
            url: dialog.pack.previewUrl
            radius: 12
            sourceSize: Qt.size(width, height)
        }
        Icon {
            anchors.centerIn: parent
            visible: preview.status === Image.Error
            name: "auto_awesome"
            size: 40
            color: Theme.textSecondaryColor
        }
    }
    Column {
        width: parent.width
        spacing: 4

        RichText {
            objectName: "packTitle"
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(implicitWidth, parent.width)
            text: dialog.pack.title
            font { pixelSize: 17; weight: 600 }
            maximumLineCount: 1
        }
        Label {
            width: parent.width
            text: Texts.stickerPack
            color: Theme.textSecondaryColor
            font.pixelSize: 13
            horizontalAlignment: Text.AlignHCenter
        }
    }
    Row {
        objectName: "packIsInstalled"
        anchors.horizontalCenter: parent.horizontalCenter
        visible: dialog.pack.isInstalled
        spacing: 6

        Icon {
            name: "check_circle"
            size: 20
            color: Theme.accentColor
        }
        Label {
            anchors.verticalCenter: parent.verticalCenter
            text: Texts.packIsInstalled
            font.pixelSize: 15
        }
    }
    Button {
        objectName: "installPackButton"
        width: parent.width
        visible: !dialog.pack.isInstalled
        text: Texts.installPack
        color: Theme.accentColor
        textColor: Theme.onAccentColor
        onClicked: dialog.accepted()
    }
}
