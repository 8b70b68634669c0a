import QtQuick
import Kolta.Ui

// Somebody's picture in the middle of the window, to where it flies from its small copy.
Popup {
    id: view

    property Item origin
    property string url
    property real size: 240
    property rect start

    objectName: "largeAvatar"
    dimColor: Qt.alpha("black", 0.87)
    style: ({ duration: Motion.ms(300), curve: Motion.easeOut, reverseDuration: Motion.ms(250), reverseCurve: Motion.easeOut })
    onOpened: start = origin.mapToItem(null, 0, 0, origin.width, origin.height)

    CachedImage {
        width: view.start.width + (view.size - view.start.width) * view.shown
        height: width
        x: view.start.x + ((view.width - width) / 2 - view.start.x) * view.shown
        y: view.start.y + ((view.height - height) / 2 - view.start.y) * view.shown
        url: view.url
        roundness: 1
        sourceSize: Qt.size(view.size, view.size)

        ClickHandler { onTapped: view.close() }
    }
}
