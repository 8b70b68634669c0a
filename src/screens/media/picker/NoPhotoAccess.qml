import QtQuick
import Kolta.Ui

// The program may not look at the user's photos.
Column {
    id: view

    signal wanted()

    width: 300
    spacing: 12

    Icon {
        anchors.horizontalCenter: parent.horizontalCenter
        name: "photo_library"
        size: 44
        color: Theme.textSecondaryColor
    }
    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        text: Texts.noPhotoAccess
        font { pixelSize: 17; weight: 600 }
    }
    Label {
        width: parent.width
        text: Texts.noPhotoAccessHint
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        lineHeight: 1.3
        wrapMode: Text.Wrap
        horizontalAlignment: Text.AlignHCenter
    }
    SendActionButton {
        objectName: "openPhotoSettings"
        anchors.horizontalCenter: parent.horizontalCenter
        width: 220
        text: Texts.openPhotoSettings
        onClicked: view.wanted()
    }
}
