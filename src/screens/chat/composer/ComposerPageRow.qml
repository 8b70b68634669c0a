import QtQuick
import Kolta.Ui
import Kolta.Screens

// The page that the text names, as it will be shown with the message.
ComposerStrip {
    id: row

    property pagePlate plate

    title: plate.title
    closeButton.objectName: "closePageButton"
    picture: [
        CachedImage {
            width: status === Image.Error ? 0 : 32
            height: 32
            visible: url !== ""
            url: row.plate.pictureUrl
            cacheKey: url                   // other hosts have the same paths
            roundness: 1 / 4
            sourceSize: Qt.size(32, 32)
        },
        Icon {
            visible: row.plate.pictureUrl === ""
            name: "link"
            size: 20
            color: Theme.textSecondaryColor
        }
    ]
    detail: Label {
        objectName: "pageTitle"
        width: parent.width
        text: row.plate.subtitle
        color: Theme.textSecondaryColor
        font.pixelSize: 13
    }
}
