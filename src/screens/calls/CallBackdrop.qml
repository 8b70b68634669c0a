import QtQuick
import Kolta.Ui

// The ground of a call: the other party's picture, out of focus.
Rectangle {
    id: backdrop

    property string avatarUrl

    gradient: Gradient {
        GradientStop { position: 0; color: Theme.callTopColor }
        GradientStop { position: 1; color: Theme.nightColor }
    }

    CachedImage {
        id: picture
        anchors.centerIn: parent
        width: 1.25 * parent.width
        height: 1.25 * parent.height
        visible: false
        url: Theme.lite ? "" : backdrop.avatarUrl
        sourceSize: Qt.size(256, 256)
    }
    LiteBlur {
        objectName: "blurredAvatar"
        anchors.fill: parent
        visible: picture.status === Image.Ready
        backdrop: picture.status === Image.Ready ? picture : null
        sigma: 44
    }
    Rectangle {
        anchors.fill: parent
        gradient: Gradient {
            GradientStop { position: 0; color: Qt.alpha("black", 0.38) }
            GradientStop { position: 0.55; color: Qt.alpha("black", 0.55) }
            GradientStop { position: 1; color: Qt.alpha("black", 0.82) }
        }
    }
}
