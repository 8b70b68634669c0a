import QtQuick
import Kolta.Ui
import Kolta.Screens

// What a document looks like: its picture where it has one, else a sign.
Item {
    id: sign

    required property fileCard content
    required property bool hasFailed        // it was not sent
    readonly property bool isPicture: content.isPicture
    readonly property bool isWaiting: picture.url !== "" && picture.status !== Image.Ready && picture.status !== Image.Error

    width: isPicture ? 75 : 44
    height: width

    Rectangle {
        anchors.fill: parent
        visible: sign.isWaiting
        radius: picture.radius
        color: Qt.alpha(Theme.textSecondaryColor, 0.2)
    }
    Icon {
        anchors.centerIn: parent
        visible: picture.status !== Image.Ready && !again.visible
        name: sign.isPicture ? "photo" : "insert_drive_file"
        size: sign.isWaiting && !sign.isPicture ? 22 : 28
        color: Theme.secondaryColor
    }
    RoundedImage {
        id: picture
        anchors.fill: parent
        radius: sign.isPicture ? 8 : 6
        url: sign.content.ownPicture !== "" ? sign.content.ownPicture : sign.content.pictureUrl
        kind: sign.content.ownPicture !== "" ? "file" : ""
        cacheKey: sign.content.ownPicture !== "" ? "" : sign.content.pictureKey
        sourceSize: Qt.size(width, height)
    }
    Rectangle {
        anchors.fill: parent
        visible: again.visible && picture.status === Image.Ready
        radius: picture.radius
        color: Qt.alpha("black", 0.5)
    }
    Icon {
        id: again
        anchors.centerIn: parent
        visible: sign.hasFailed
        name: "refresh"
        size: 28
        color: picture.status === Image.Ready ? "white" : Theme.dangerColor
    }
}
