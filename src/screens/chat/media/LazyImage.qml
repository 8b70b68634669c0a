import QtQuick
import Kolta.Ui
import Kolta.Screens

// A picture of a message. Until it is there, a blurred preview keeps its place; without it, its smaller copy is tried,
// and then the user can.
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
    readonly property bool isLocal: localPath !== "" && !isLocalLost
    readonly property bool isWaiting: picture.status !== Image.Ready
    readonly property bool hasFailed: !isLocal && picture.status === Image.Error
    signal seen()                           // as itself
    signal retried()                        // before it is asked for again

    onUrlChanged: usesFallback = false
    onLocalPathChanged: isLocalLost = false

    Loader {
        anchors.fill: parent
        active: lazy.isWaiting
        sourceComponent: RoundedBox {
            color: tiny.status === Image.Ready ? "transparent" : Theme.cardColor
            topLeftRadius: lazy.corners.x
            topRightRadius: lazy.corners.y
            bottomRightRadius: lazy.corners.z
            bottomLeftRadius: lazy.corners.w

            RoundedImage {
                id: tiny
                anchors.fill: parent
                url: lazy.preview
                kind: "preview"
                corners: lazy.corners
                sourceSize: Qt.size(width, height)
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
            else if (status === Image.Error && lazy.fallbackUrl !== "" && lazy.fallbackUrl !== lazy.url)
                lazy.usesFallback = true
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
        active: lazy.hasFailed && (lazy.usesFallback || lazy.fallbackUrl === "" || lazy.fallbackUrl === lazy.url)
        sourceComponent: RefreshButton {
            objectName: "loadAgain"
            onClicked: {
                lazy.retried()
                lazy.usesFallback = false
                picture.askAgain()
            }
        }
    }
}
