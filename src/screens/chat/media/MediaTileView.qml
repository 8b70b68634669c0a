import QtQuick
import Kolta.Ui
import Kolta.Screens

// One picture or video in its place.
Item {
    id: view

    required property MediaGrid grid
    property mediaCell cell
    readonly property mediaTile tile: cell.tile
    readonly property bool isViewed: tile.address !== "" && grid.row.messages.viewedUrl === tile.address     // over the whole window
    readonly property real presence: vanishing.item ? vanishing.item.presence : 1
    readonly property bool isInAlbum: grid.content.isAlbum

    x: cell.place.x
    y: cell.place.y
    width: cell.place.width
    height: cell.place.height

    Loader {                                // the picture goes when the viewer is there, not before
        id: vanishing
        active: view.isViewed
        sourceComponent: Item {
            property real presence: 1
            NumberAnimation on presence { to: 0; duration: Motion.ms(180); easing.type: Easing.InCubic }
        }
    }
    LazyImage {
        id: picture
        opacity: view.presence
        objectName: "picture" + view.tile.messageId
        anchors.fill: parent
        url: view.tile.url
        fallbackUrl: view.tile.fallbackUrl
        cacheKey: view.tile.cacheKey
        localPath: view.tile.localPath
        preview: view.tile.preview
        moves: view.tile.moves
        corners: view.cell.corners
        isCover: view.tile.isVideo
        isUnreadable: hasFailed && view.grid.isUnreadable(view.tile)
        onSeen: view.grid.learnShape(view.tile)
        onRetried: view.grid.forgetFailure(view.tile)
    }
    MouseArea {
        property bool pressMeaning: picture.canRetry
        anchors.fill: parent
        enabled: !view.tile.isVideo && !watch.isUnderWay && !watch.hasFailed
        cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
        onClicked: picture.canRetry ? picture.retry() : view.grid.open(view.tile)
    }
    Loader {
        id: film
        anchors.fill: parent
        active: view.tile.isVideo && !watch.isUnderWay && !watch.hasFailed
        sourceComponent: VideoTile {
            tile: view.tile
            row: view.grid.row
            opacity: view.presence
            corners: view.cell.corners
            isWhole: !view.isInAlbum
            loadsByItself: !view.isInAlbum && !Theme.lite
        }
    }
    Loader {
        x: 6
        y: 6
        readonly property string text: film.item ? film.item.label : ""
        active: text !== ""
        sourceComponent: Rectangle {
            width: label.width + 12
            height: label.height + 4
            radius: 8
            color: Qt.alpha("black", 0.45)
            Text {
                id: label
                anchors.centerIn: parent
                text: parent.parent.text
                color: "white"
                font.pixelSize: 11
            }
        }
    }
    UploadWatch {
        id: watch
        messages: view.grid.row.messages
        messageId: view.tile.messageId
    }
    Loader {
        anchors.fill: parent
        active: watch.isUnderWay || watch.hasFailed
        sourceComponent: UploadCover {
            upload: watch
            corners: view.cell.corners
            isVideo: view.tile.isVideo && !view.isInAlbum
            hasProgress: !view.isInAlbum && !view.grid.content.isAlone
            iconSize: view.isInAlbum ? 28 : 36
        }
    }
    Loader {
        anchors.fill: parent
        active: view.cell.hiddenCount > 0
        sourceComponent: RoundedBox {
            color: Qt.alpha("black", 0.55)
            topLeftRadius: view.cell.corners.x
            topRightRadius: view.cell.corners.y
            bottomRightRadius: view.cell.corners.z
            bottomLeftRadius: view.cell.corners.w
            Text {
                anchors.centerIn: parent
                text: "+" + view.cell.hiddenCount
                color: "white"
                font { pixelSize: 28; weight: 600 }
            }
        }
    }
    Loader {
        anchors { right: parent.right; rightMargin: 6; top: parent.top; topMargin: 6 }
        active: view.isInAlbum && view.grid.row.look.isSelecting
        sourceComponent: PictureMark { isSelected: view.tile.isSelected }
    }
}
