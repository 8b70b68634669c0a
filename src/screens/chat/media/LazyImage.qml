import QtQuick
import Kolta.Ui
import Kolta.Screens

// A picture of a message. Until it is there, a blurred preview keeps its place; without it, its smaller copy is tried,
// and then the user can; what has come and is no picture says so.
Item {
    id: lazy

    property string url
    property string fallbackUrl
    property string cacheKey
    property string localPath               // the same picture on this machine
    property string preview                 // a tiny one in Base64
    property vector4d corners
    property bool moves: false              // it may have several frames
    property bool isWhole: false            // nothing is cut off it
    property bool isLocalLost: false
    property bool usesFallback: false
    property bool isMissed: false           // the smaller copy could not be had, either
    readonly property bool isLocal: localPath !== "" && !isLocalLost
    readonly property bool isWaiting: picture.status !== Image.Ready
    readonly property bool hasFailed: !isLocal && picture.status === Image.Error
                                      && (usesFallback || fallbackUrl === "" || fallbackUrl === url)
    property bool isUnreadable: false       // it has come, and is nothing that can be shown
    readonly property bool canRetry: hasFailed && !isUnreadable
    property bool isCover: false            // of a film, which can be seen without it
    signal seen()                           // as itself
    signal retried()                        // before it is asked for again

    function beginAnew() {
        isMissed = false
        usesFallback = false
    }
    function retry() {
        retried()
        beginAnew()
        picture.askAgain()
    }

    onUrlChanged: beginAnew()
    onLocalPathChanged: isLocalLost = false

    Loader {
        anchors.fill: parent
        active: lazy.isWaiting
        sourceComponent: RoundedBox {
            color: tiny.item && tiny.item.status === Image.Ready ? "transparent" : Theme.cardColor
            topLeftRadius: lazy.corners.x
            topRightRadius: lazy.corners.y
            bottomRightRadius: lazy.corners.z
            bottomLeftRadius: lazy.corners.w

            Loader {
                id: tiny
                anchors.fill: parent
                active: lazy.preview !== ""
                sourceComponent: RoundedImage {
                    url: lazy.preview
                    kind: "preview"
                    corners: lazy.corners
                    sourceSize: Qt.size(width, height)
                }
            }
        }
    }
    RoundedImage {
        id: picture
        anchors.fill: parent
        url: lazy.isLocal ? lazy.localPath : lazy.usesFallback ? lazy.fallbackUrl : lazy.url
        kind: lazy.isWhole ? (lazy.isLocal ? "wholeFile" : "whole") : lazy.isLocal ? "file" : ""
        fillMode: lazy.isWhole ? Image.PreserveAspectFit : Image.PreserveAspectCrop
        cacheKey: lazy.isLocal || lazy.usesFallback ? "" : lazy.cacheKey
        corners: lazy.corners
        sourceSize: Qt.size(width, height)
        onStatusChanged: {
            if (status === Image.Ready && !lazy.isLocal && !lazy.usesFallback)
                lazy.seen()
            else if (status === Image.Error && lazy.isLocal)
                lazy.isLocalLost = true
            else if (status === Image.Error && lazy.usesFallback)
                lazy.isMissed = true
            else if (status === Image.Error && lazy.fallbackUrl !== "" && lazy.fallbackUrl !== lazy.url)
                lazy.usesFallback = true
            else if (status !== Image.Error && lazy.isMissed)
                Qt.callLater(lazy.beginAnew)        // there is a connection again: the smaller copy would stay
        }
    }
    Loader {
        anchors.fill: parent
        active: lazy.moves && !lazy.isWaiting && !Theme.lite
        sourceComponent: RoundedClip {
            corners: lazy.corners
            MovingPicture {
                objectName: "movingPicture"
                anchors.fill: parent
                url: lazy.url
                cacheKey: lazy.cacheKey
                localPath: lazy.isLocal ? lazy.localPath : ""
            }
        }
    }
    Loader {
        anchors.centerIn: parent
        active: lazy.canRetry && !lazy.isCover
        sourceComponent: RefreshButton {
            objectName: "loadAgain"
            onClicked: lazy.retry()
        }
    }
    Loader {
        anchors.centerIn: parent
        active: lazy.isUnreadable && !lazy.isCover
        sourceComponent: Rectangle {
            width: Math.min(reason.implicitWidth + 24, lazy.width - 8)
            height: reason.height + 12
            radius: Math.min(14, height / 2)
            color: Qt.alpha("black", 0.45)
            Text {
                id: reason
                objectName: "unreadablePicture"
                anchors.centerIn: parent
                width: parent.width - 16
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                maximumLineCount: 3
                elide: Text.ElideRight
                text: Texts.unreadablePicture
                color: "white"
                font.pixelSize: 13
            }
        }
    }
}
