import QtQuick
import Kolta.Ui
import Kolta.Screens

DraggableSheet {
    id: sheet

    required property MediaPicker picker

    objectName: "albumSelector"
    share: 0.7
    lowest: 0.4
    highest: 0.9
    head: Item {
        width: parent.width
        height: 56

        Label {
            anchors { left: parent.left; leftMargin: 16; verticalCenter: parent.verticalCenter }
            text: Texts.photoAlbums
            font { pixelSize: 20; weight: 700 }
        }
        ProfileRoundIconButton {
            anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
            icon: "close"
            label: Texts.cancel
            onClicked: sheet.close()
        }
    }

    GridView {
        id: grid

        readonly property real side: (width - 32 - 10) / 2

        anchors.fill: parent
        leftMargin: 16
        rightMargin: 6
        bottomMargin: 6
        cellWidth: side + 10
        cellHeight: side + 10
        boundsBehavior: Flickable.StopAtBounds
        model: sheet.picker.albums
        delegate: AlbumGridTile {
            required property var modelData

            objectName: "album" + modelData.title
            width: grid.side
            height: grid.side
            albumId: modelData.id
            title: modelData.title
            isSelected: modelData.id === sheet.picker.albumId
            onClicked: {
                sheet.close()
                sheet.picker.showAlbum(albumId)
            }
        }
        ScrollBar { target: grid }
    }
}
