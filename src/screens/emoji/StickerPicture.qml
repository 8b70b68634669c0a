import QtQuick
import Kolta.Ui
import Kolta.Screens

// A sticker that is a picture, seen as a whole. It may move.
Item {
    id: sticker

    property string url
    property int fadeTime: 100
    readonly property bool hasFailed: picture.status === Image.Error

    CachedImage {
        id: picture
        anchors.fill: parent
        url: sticker.url
        kind: "sticker"
        fillMode: Image.PreserveAspectFit
        sourceSize: Qt.size(width, height)
        opacity: status === Image.Ready ? 1 : 0
        visible: !moving.item || moving.item.frameNumber === 0
        Behavior on opacity { NumberAnimation { duration: Motion.ms(sticker.fadeTime) } }
    }
    Loader {
        id: moving
        anchors.fill: parent
        active: picture.status === Image.Ready && !Theme.lite
        sourceComponent: MovingPicture {
            url: sticker.url
            isWhole: true
        }
    }
}
