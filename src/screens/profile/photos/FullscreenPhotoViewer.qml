import QtQuick
import Kolta.Ui
import Kolta.Screens

// The photos of a profile over the whole window, one at a time.
Popup {
    id: viewer

    required property var photoUrls
    property int initialIndex: 0
    readonly property int current: pages.currentIndex
    readonly property int count: photoUrls.length

    objectName: "photoViewer"
    style: ({ duration: Motion.ms(300), curve: Motion.easeOut, reverseDuration: Motion.ms(250), reverseCurve: Motion.easeOut })
    dimColor: Qt.alpha("black", 0.87)
    fillsWindow: true
    closesOnPressOutside: false
    Keys.onLeftPressed: pages.decrementCurrentIndex()
    Keys.onRightPressed: pages.incrementCurrentIndex()

    Rectangle {
        objectName: "photoGround"
        anchors.fill: parent
        color: "black"
        opacity: viewer.shown * (1 - Math.min(1, Math.abs(drag.offset) / (height / 2)))
    }
    Item {
        objectName: "photoContent"
        y: drag.offset
        width: parent.width
        height: parent.height
        opacity: viewer.shown

        PicturePages {
            id: pages
            anchors.fill: parent
            interactive: count > 1 && !isZoomed && !drag.isDragging
            pictures: viewer.photoUrls
            start: viewer.initialIndex
            delegate: ZoomedPicture {
                id: photo

                required property int index

                width: pages.width
                height: pages.height
                url: viewer.photoUrls[index]
                cacheKey: url
                isEnlarged: true
                leastZoom: 0.5
                mostZoom: 4
                tellsFailure: false
                loader { size: 24; strokeWidth: 2 }

                Icon {
                    parent: photo
                    anchors.centerIn: parent
                    visible: photo.hasFailed
                    name: "broken_image"
                    size: 48
                    color: Qt.alpha("white", 0.54)
                }
            }
        }
        Item {
            anchors.fill: parent

            // It has the last word on a press, as it is named first, and lets that through to what is enlarged or turned.
            PointHandler {
                acceptedButtons: Qt.LeftButton
                onActiveChanged: {
                    if (active && !pages.isZoomed) {
                        goingBack.stop()
                        drag.press(point.scenePosition)
                    } else {
                        drag.release()
                    }
                }
                onPointChanged: if (active) drag.move(point.scenePosition)
            }
            ClickHandler {
                onTapped: viewer.close()
            }
        }
        ViewerButton {
            objectName: "closePhotos"
            x: 16
            y: 44                           // below the title bar
            width: 36
            height: 36
            ground: Theme.buttonOnPictureColor
            icon: "close"
            Accessible.name: Texts.closePersonCard
            onClicked: viewer.close()
        }
        Label {
            objectName: "photoCounter"
            anchors { right: parent.right; rightMargin: 16 }
            y: 50
            visible: viewer.count > 1
            text: viewer.current + 1 + " / " + viewer.count
            color: Qt.alpha("white", 0.7)
            style: Text.Outline             // a light photo may lie below it
            styleColor: Qt.alpha("black", 0.3)
            font.pixelSize: 14
        }
        Row {
            id: segments
            anchors { left: parent.left; right: parent.right; margins: 40; bottom: parent.bottom; bottomMargin: 20 }
            visible: viewer.count > 1
            spacing: 3

            Repeater {
                model: viewer.count

                Rectangle {
                    required property int index

                    width: (segments.width + segments.spacing) / viewer.count - segments.spacing
                    height: 2
                    color: Qt.alpha("white", index === viewer.current ? 1 : 0.3)
                }
            }
        }
    }
    DismissDrag {
        id: drag
        enough: viewer.height / 4
        enoughSpeed: 700
        onDismissed: viewer.close()
        onLetGo: goingBack.start()
    }
    NumberAnimation {
        id: goingBack
        target: drag
        property: "offset"
        to: 0
        duration: Motion.ms(220)
        easing.type: Easing.OutCubic
    }
}
