import QtQuick
import Kolta.Ui
import Kolta.Screens

// A round video. It grows while it plays.
ContentItem {
    id: message

    property roundVideo content
    readonly property real grownSize: Math.max(200, Math.min(0.8 * Math.min(Window.width, Window.height - 160), 380))
    readonly property bool isGrown: video.isPlaying && video.isReady
    readonly property bool isUploading: upload.isUnderWay && upload.progress < 1
    property real size: Math.min(isGrown ? grownSize : 200, maximumWidth)

    implicitWidth: size
    implicitHeight: size
    Behavior on size { NumberAnimation { duration: Motion.ms(300); easing.type: Easing.OutCubic } }

    UploadWatch {
        id: upload
        messages: message.row.messages
        messageId: message.row.recordId
    }
    HoneycombPlayer {
        id: video
        objectName: "roundVideo" + message.row.recordId
        width: message.size
        height: message.size
        video: message.content
        row: message.row
        onChanged: ring.follow()
        onMoved: ring.follow()

        Rectangle {
            anchors.fill: parent
            radius: width / 2
            visible: thumbnail.status !== Image.Ready
            color: Theme.cardColor
            HoneycombLoader {
                anchors.centerIn: parent
                visible: thumbnail.status === Image.Loading
                size: 24
                strokeWidth: 2
                colors: [Theme.accentColor, Theme.accentColor]
            }
            Icon {
                anchors.centerIn: parent
                visible: thumbnail.status !== Image.Loading && !thumbnail.isLocal && !middle.active
                name: "videocam"
                size: 36
                color: Theme.textSecondaryColor
            }
        }
        RoundedImage {
            id: thumbnail
            readonly property bool isLocal: message.content.localThumbnail !== ""
            anchors.fill: parent
            url: isLocal ? message.content.localThumbnail : message.content.thumbnailUrl
            kind: isLocal ? "file" : ""
            radius: width / 2
            sourceSize: Qt.size(200, 200)
        }
        BubbleFilm {
            anchors.fill: parent
            player: video.player
            corners: Qt.vector4d(width / 2, width / 2, width / 2, width / 2)
        }
        HexagonBorderPainter {
            anchors.fill: parent
            visible: !message.isGrown
            color: Qt.alpha(Theme.dividerColor, 0.4)
        }
        HexagonProgressPainter {
            id: ring

            // The player tells where it is ten times a second; in between the ring moves on by itself.
            function follow() {
                if (!video.isPlaying || video.isWaiting) {
                    run.stop()
                    progress = video.played
                } else if (!run.running || Math.abs(progress - video.played) > 0.04) {
                    run.stop()
                    run.from = video.played
                    run.duration = Math.max(1, (1 - video.played) * video.duration)
                    run.start()
                }
            }
            anchors.fill: parent
            visible: message.isGrown
            color: Theme.accentColor
            trackColor: Qt.alpha(Theme.dividerColor, 0.3)
            NumberAnimation { id: run; target: ring; property: "progress"; to: 1 }
        }
        Loader {
            id: middle
            anchors.centerIn: parent
            active: !message.isUploading && !upload.hasFailed && !video.isPlaying && !video.isLoading
            sourceComponent: Rectangle {
                width: 44
                height: 44
                radius: 22
                color: Qt.alpha("black", video.hasFailed ? 0.5 : 0.45)
                Icon {
                    anchors.centerIn: parent
                    name: video.hasFailed ? "refresh" : "play_arrow"
                    size: video.hasFailed ? 24 : 28
                    color: "white"
                }
            }
        }
        FilmWaits {
            anchors.centerIn: parent
            isWaiting: video.isWaiting
        }
        Loader {
            anchors.centerIn: parent
            active: video.isLoading && !message.isUploading
            sourceComponent: RoundProgress {
                size: 40
                progress: video.progress > 0 ? video.progress : null
                text: video.progress > 0 ? Math.floor(100 * video.progress) + "%" : ""
            }
        }
        Loader {
            x: message.isGrown ? 10 : (parent.width - width) / 2
            y: message.isGrown ? 10 : (parent.height - height) / 2
            active: message.isUploading
            sourceComponent: RoundProgress {
                size: 36
                strokeColor: upload.isWaiting ? Qt.alpha("white", 0.7) : Theme.accentColor
                progress: upload.isWaiting ? null : upload.progress
                text: upload.shortText
            }
        }
        Loader {
            anchors.centerIn: parent
            active: upload.hasFailed
            sourceComponent: Rectangle {
                width: failure.width + 20
                height: failure.height + 16
                radius: 16
                color: Qt.alpha("black", 0.55)
                Column {
                    id: failure
                    anchors.centerIn: parent
                    Icon {
                        anchors.horizontalCenter: parent.horizontalCenter
                        name: "refresh"
                        size: 26
                        color: "white"
                    }
                    Text {
                        text: Texts.notSent
                        color: "white"
                        font.pixelSize: 11
                    }
                }
            }
        }
        Rectangle {
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: message.isGrown ? 28 : 16 }
            visible: !message.isUploading
            width: length.width + 14
            height: length.height + 4
            radius: 10
            color: Qt.alpha("black", 0.55)
            Text {
                id: length
                anchors.centerIn: parent
                text: video.label
                color: "white"
                font.pixelSize: 11
            }
        }
        Loader {
            anchors { right: parent.right; rightMargin: message.isGrown ? 14 : 8; top: parent.top; topMargin: message.isGrown ? 14 : 8 }
            active: video.isReady && video.streamKey !== ""
            sourceComponent: StreamRing { key: video.streamKey }
        }
        Pressable {
            anchors.fill: parent
            radius: width / 2
            hasVeil: false
            enabled: !message.isUploading || message.content.localFile !== ""
            cursorShape: enabled ? Qt.PointingHandCursor : Qt.ArrowCursor
            pressMeaning: upload.hasFailed || video.isPlaying || video.isLoading
            Accessible.role: Accessible.Button
            Accessible.name: Texts.videoMessage
            onClicked: {
                if (upload.hasFailed)
                    message.row.messages.retryUpload(message.row.recordId)
                else
                    video.press()
            }
        }
    }
    Loader {
        anchors { right: parent.right; rightMargin: 8; bottom: parent.bottom; bottomMargin: 6 }
        active: message.content.isAlone
        sourceComponent: TimeChip { row: message.row }
    }
}
