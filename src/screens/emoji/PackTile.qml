import QtQuick
import Kolta.Ui
import Kolta.Screens

// A sticker pack in the panel's strip.
PanelTab {
    id: tile

    property packTab pack

    objectName: "pack" + pack.id
    label: pack.name

    Rectangle {
        anchors.fill: parent
        visible: picture.status !== Image.Ready
        radius: tile.radius
        color: Theme.hoverColor

        Label {
            anchors.centerIn: parent
            text: tile.pack.letter
            color: Theme.textSecondaryColor
            font { pixelSize: 17; weight: 600 }
        }
    }
    CachedImage {
        id: picture
        anchors { fill: parent; margins: tile.isChosen ? 3 : 0 }
        url: tile.pack.pictureUrl
        roundness: 2 / 7
        sourceSize: Qt.size(42, 42)
    }
    Loader {
        anchors { right: parent.right; top: parent.top; margins: -3 }
        active: tile.pack.isPremium
        sourceComponent: PremiumBadge { size: 13; ground: Theme.cardColor }
    }
}
