import QtQuick
import Kolta.Ui
import Kolta.Screens

// Lies on a picture or video that is on its way, or that did not arrive.
Item {
    id: cover

    required property UploadWatch upload
    property vector4d corners
    property bool isVideo: false
    property bool hasProgress: false
    property real iconSize: 36
    readonly property bool showsLoader: !upload.hasFailed && (isVideo || (hasProgress && upload.isUploading))

    Loader {
        anchors.fill: parent
        active: cover.upload.hasFailed || cover.showsLoader
        sourceComponent: RoundedBox {
            color: Qt.alpha("black", cover.upload.hasFailed ? 0.5 : cover.isVideo ? 0.4 : 0.35)
            topLeftRadius: cover.corners.x
            topRightRadius: cover.corners.y
            bottomRightRadius: cover.corners.z
            bottomLeftRadius: cover.corners.w
        }
    }
    Loader {
        anchors.centerIn: parent
        active: cover.showsLoader
        sourceComponent: Column {
            spacing: 8
            HoneycombLoader {
                anchors.horizontalCenter: parent.horizontalCenter
                size: cover.isVideo ? 48 : 44
                progress: !cover.isVideo || cover.upload.progress > 0 ? cover.upload.progress : null
                colors: ["white", "white"]
                trackColor: Qt.alpha("white", 0.24)
                Icon {
                    anchors.centerIn: parent
                    visible: cover.isVideo
                    name: "close"
                    size: 20
                    color: "white"
                }
            }
            Text {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: cover.isVideo
                text: cover.upload.text
                color: "white"
                font { pixelSize: 11; weight: 500 }
            }
        }
    }
    Loader {                                // the time lies in the other corner
        anchors { left: parent.left; leftMargin: 6; bottom: parent.bottom; bottomMargin: 6 }
        active: !cover.upload.hasFailed && !cover.showsLoader
        sourceComponent: Rectangle {
            width: 20
            height: 20
            radius: 10
            color: Qt.alpha("black", 0.55)
            Icon {
                anchors.centerIn: parent
                name: "access_time"
                size: 12
                color: "white"
            }
        }
    }
    Loader {
        anchors.fill: parent
        active: cover.upload.hasFailed || (cover.isVideo && cover.showsLoader)
        sourceComponent: Pressable {
            objectName: cover.upload.hasFailed ? "uploadAgain" : "cancelUpload"
            hasVeil: false
            Accessible.role: Accessible.Button
            Accessible.name: cover.upload.hasFailed ? Texts.sendAgain : Texts.cancel
            onClicked: {
                if (cover.upload.hasFailed)
                    cover.upload.messages.retryUpload(cover.upload.messageId)
                else
                    Navigator.showPopup("CancelUploadDialog", { messages: cover.upload.messages, messageId: cover.upload.messageId })
            }
            Icon {
                anchors.centerIn: parent
                visible: cover.upload.hasFailed
                name: "refresh"
                size: cover.iconSize
                color: "white"
            }
        }
    }
}
