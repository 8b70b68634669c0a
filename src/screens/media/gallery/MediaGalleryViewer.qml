import QtQuick
import Kolta.Ui
import Kolta.Screens

// The shared pictures and films of a chat, one at a time. MediaGallery::show() opens it.
Popup {
    id: viewer

    property alias content: gallery.content
    readonly property color ground: Theme.buttonOnPictureColor

    component Action: ViewerButton {
        property color usualColor: "white"

        width: 48
        height: 48
        color: enabled ? usualColor : Qt.alpha("white", 0.38)
    }

    objectName: "mediaGallery"
    style: Motion.galleryStyle
    fillsWindow: true
    closesOnPressOutside: false
    Keys.onLeftPressed: pages.decrementCurrentIndex()
    Keys.onRightPressed: pages.incrementCurrentIndex()
    onOpened: gallery.turnTo(gallery.index)
    onClosed: {
        gallery.leave()
        player.rest()
    }
    // Films have no button here, and rest while nobody sees them.
    onIsOutOfSightChanged: if (isOpen && !isOutOfSight && gallery.isFilm) player.goOn()

    WatchedFilm {
        id: player
    }
    MediaGallery {
        id: gallery
        film: player
        onFinished: viewer.close()
        onOthersDeleted: {
            pages.isReady = false           // the pages change their places, and none is turned
            dropDeleted()
            pages.begin()
        }
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: viewer.shown * (1 - Math.min(Math.abs(drag.offset) / (height / 2), 1))
    }
    Item {
        width: parent.width
        height: parent.height
        y: drag.offset
        opacity: viewer.shown

        PicturePages {
            id: pages
            anchors.fill: parent
            interactive: count > 1 && !isZoomed && !drag.isDragging
            pictures: gallery.media
            start: gallery.index
            onTurned: page => gallery.turnTo(page)
            delegate: GalleryPage {
                id: page
                required property int index
                width: pages.width
                height: pages.height
                medium: pages.pictures[index]
                film: index === gallery.filmIndex ? player : null

                Binding {
                    target: filmPicture
                    property: "x"
                    value: page.x
                    when: page.film !== null
                    restoreMode: Binding.RestoreNone
                }
            }

            FilmPicture {                   // it plays on while the pages are made anew
                id: filmPicture
                parent: pages.contentItem
                objectName: "galleryFilm"
                z: 2                        // above the pages
                visible: Math.abs(gallery.filmIndex - gallery.index) < 2        // further away there is no page to follow
                width: pages.width
                height: pages.height
                film: gallery.filmIndex < 0 ? null : player
            }
        }
        Item {
            anchors.fill: parent

            PointHandler {
                enabled: !pages.isZoomed
                acceptedButtons: Qt.LeftButton
                onActiveChanged: {
                    if (active)
                        drag.press(point.scenePosition)
                    else
                        drag.release()
                }
                onPointChanged: if (active) drag.move(point.scenePosition)
            }
        }
        ViewerShade {
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            height: actions.height + 56
        }
        ViewerTop {
            anchors { left: parent.left; right: parent.right; top: parent.top }
            buttonGround: viewer.ground
            place: gallery.place
            date: gallery.date
            onClosed: viewer.close()
        }
        Column {
            id: actions
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 20 }
            spacing: 14

            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: gallery.canForward || gallery.canOpenInChat
                spacing: 10

                ViewerButton {
                    objectName: "forwardMedium"
                    visible: gallery.canForward
                    enabled: !gallery.isBusy
                    ground: viewer.ground
                    icon: "forward"
                    text: Texts.forwardMedia
                    onClicked: gallery.forward()
                }
                ViewerButton {
                    objectName: "mediumToChat"
                    visible: gallery.canOpenInChat
                    enabled: !gallery.isBusy
                    ground: viewer.ground
                    icon: "chat_bubble_outline"
                    text: Texts.toChat
                    onClicked: gallery.openInChat()
                }
            }
            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 14

                Action {
                    objectName: "saveMedium"
                    enabled: !gallery.isBusy
                    ground: viewer.ground
                    icon: "download"
                    Accessible.name: Texts.save
                    onClicked: gallery.save()
                }
                Action {
                    objectName: "copyMedium"
                    visible: !gallery.isFilm
                    enabled: !gallery.isBusy
                    ground: viewer.ground
                    icon: "content_copy"
                    Accessible.name: Texts.copy
                    onClicked: gallery.copy()
                }
                Action {
                    objectName: "shareMedium"
                    enabled: !gallery.isBusy
                    ground: viewer.ground
                    icon: "share"
                    Accessible.name: Texts.share
                    onClicked: gallery.share()
                }
                Action {
                    objectName: "deleteMedium"
                    enabled: !gallery.isBusy
                    ground: viewer.ground
                    icon: "delete_outline"
                    usualColor: Theme.missedColor
                    Accessible.name: Texts.delete
                    onClicked: gallery.remove()
                }
            }
        }
    }
    DismissDrag {
        id: drag
        enough: viewer.height / 4
        enoughSpeed: 700
        onDismissed: viewer.close()
        onLetGo: offset = 0
    }
}
