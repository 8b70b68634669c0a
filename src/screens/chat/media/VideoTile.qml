import QtQuick
import Kolta.Ui
import Kolta.Screens

// A video that plays in its bubble, over its still picture.
InlineVideo {
    id: video

    property vector4d corners
    property bool isWhole: true             // nothing is cut off it
    readonly property bool isPending: show === InlineVideo.Waiting || show === InlineVideo.Loading || isBuffering
    property bool isLate: false             // most are there before that could be read, and would only have flickered
    readonly property bool isWaiting: isPending && isLate && bubble.drawn !== tile.address      // its last picture stays as it was
    readonly property bool isLow: height < 124          // what lies in its middle has no text, which would push that under the label

    objectName: "video" + tile.messageId
    onOpened: Navigator.showPopup("FilmViewer", { film: tile, messages: row.messages, seen: isWhole ? bubble.picture : null })
    onIsPendingChanged: isLate = false

    Connections {
        target: video.row.messages
        function onViewedUrlChanged() { if (video.row.messages.viewedUrl === "") video.goOn() }
    }
    Timer {
        running: video.isPending
        interval: 800
        onTriggered: video.isLate = true
    }
    BubbleFilm {
        id: bubble
        anchors.fill: parent
        player: video.player
        film: video.tile.address
        corners: video.corners
    }
    Loader {
        anchors.fill: parent
        active: video.isWaiting || [InlineVideo.ToDownload, InlineVideo.Downloading, InlineVideo.Failed].includes(video.show)
        sourceComponent: RoundedBox {
            color: Qt.alpha("black", video.isWaiting ? 0.2 : 0.4)
            topLeftRadius: video.corners.x
            topRightRadius: video.corners.y
            bottomRightRadius: video.corners.z
            bottomLeftRadius: video.corners.w
        }
    }
    Loader {
        anchors.centerIn: parent
        active: [InlineVideo.ToDownload, InlineVideo.ToPlay, InlineVideo.ToPlayAgain, InlineVideo.Failed].includes(video.show)
        sourceComponent: Column {
            spacing: 8
            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 44
                height: 44
                radius: 22
                color: Qt.alpha("black", 0.45)
                Icon {
                    anchors.centerIn: parent
                    name: video.show === InlineVideo.ToDownload ? "download" : video.show === InlineVideo.Failed ? "refresh" : "play_arrow"
                    size: 28
                    color: "white"
                }
            }
            Text {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: text !== "" && !video.isLow
                text: video.show === InlineVideo.Failed ? Texts.pressToRetry : video.show === InlineVideo.ToDownload ? video.tile.sizeText : ""
                color: "white"
                font { pixelSize: 12; weight: 500 }
            }
        }
    }
    Rectangle {                             // the last picture, which stands still, may be bright
        anchors.centerIn: parent
        visible: video.isBuffering && video.isLate && !video.isWaiting
        width: 44
        height: 44
        radius: 22
        color: Qt.alpha("black", 0.45)
    }
    Loader {
        anchors.centerIn: parent
        active: video.isWaiting || video.show === InlineVideo.Downloading || (video.isBuffering && video.isLate)
        sourceComponent: Column {
            readonly property bool isDownloading: video.show === InlineVideo.Downloading
            spacing: 8
            HoneycombLoader {
                anchors.horizontalCenter: parent.horizontalCenter
                size: parent.isDownloading ? 48 : 24
                strokeWidth: parent.isDownloading ? 3 : video.show === InlineVideo.Loading ? 2.5 : 2
                colors: video.show === InlineVideo.Loading ? [Theme.accentColor, Theme.accentColor] : ["white", "white"]
                progress: parent.isDownloading && video.progress > 0 ? video.progress : null
                Icon {
                    anchors.centerIn: parent
                    visible: video.show === InlineVideo.Downloading
                    name: "close"
                    size: 20
                    color: "white"
                }
            }
            Text {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: parent.isDownloading && video.progress > 0 && !video.isLow
                text: Math.floor(video.progress * 100) + "%"
                color: "white"
                font { pixelSize: 11; weight: 500 }
            }
        }
    }
    Loader {
        anchors { right: parent.right; rightMargin: 6; top: parent.top; topMargin: 6 }
        active: video.streamKey !== ""
        sourceComponent: StreamRing { key: video.streamKey }
    }
    MouseArea {
        property int pressMeaning: video.show
        anchors.fill: parent
        cursorShape: Qt.PointingHandCursor
        onClicked: video.press()
    }
}
