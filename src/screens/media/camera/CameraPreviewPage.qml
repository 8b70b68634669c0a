import QtQuick
import Kolta.Ui
import Kolta.Screens

// What the camera has made, as it will be sent.
Popup {
    id: page

    property alias shot: preview.shot
    signal sent(cameraResult result)

    objectName: "cameraPreview"
    style: Motion.pageStyle
    fillsWindow: true
    closesOnPressOutside: false
    Keys.onReturnPressed: preview.send()
    Keys.onEnterPressed: preview.send()
    onOpened: if (shot.isVideo) player.watchFile(shot.path)
    onClosed: player.rest()

    ShotPreview {
        id: preview
        onSent: result => {
            if (!page.isOpen)               // it was left while the photo was cut
                return
            page.close()
            page.sent(result)
        }
    }
    WatchedFilm {
        id: player
    }
    Rectangle {
        x: (1 - page.shown) * width
        width: parent.width
        height: parent.height
        color: "black"

        Item {
            id: place
            anchors { left: parent.left; right: parent.right; top: parent.top; bottom: bar.top }

            Loader {
                anchors.centerIn: parent
                width: Math.min(place.width, place.height * page.shot.aspect)
                height: width / page.shot.aspect
                active: !page.shot.isVideo
                sourceComponent: CachedImage {
                    objectName: "shotPhoto"
                    url: page.shot.path
                    kind: "file"
                    sourceSize: Qt.size(width, height)
                }
            }
            Loader {
                anchors.fill: parent
                active: page.shot.isVideo
                sourceComponent: Item {
                    FilmPicture {
                        objectName: "shotFilm"
                        anchors.fill: parent
                        film: player
                    }
                    HoneycombLoader {
                        anchors.centerIn: parent
                        visible: !player.isReady
                        size: 24
                        strokeWidth: 3
                        colors: ["white", "white"]
                    }
                    Rectangle {
                        objectName: "shotPaused"
                        anchors.centerIn: parent
                        width: 60
                        height: 60
                        radius: 30
                        visible: player.isReady && !player.isPlaying
                        color: Qt.alpha("black", 0.5)

                        Icon {
                            anchors.centerIn: parent
                            name: "play_arrow"
                            size: 36
                            color: "white"
                        }
                    }
                    ClickHandler {
                        onTapped: player.toggle()
                    }
                }
            }
        }
        Rectangle {
            id: bar
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            height: 68
            color: Qt.alpha("black", 0.7)

            IconButton {
                id: back
                objectName: "backToCamera"
                anchors { left: parent.left; leftMargin: 12; verticalCenter: parent.verticalCenter }
                icon: "arrow_back"
                iconSize: 20
                color: "white"
                label: Texts.back
                onClicked: page.close()

                Rectangle {
                    z: -1
                    anchors.fill: parent
                    radius: 20
                    color: Qt.alpha("white", 0.15)
                }
            }
            TextField {
                objectName: "shotCaption"
                anchors { left: back.right; leftMargin: 10; right: send.left; rightMargin: 10; verticalCenter: parent.verticalCenter }
                focus: true
                radius: 20
                hasOutline: false
                color: Qt.alpha("white", 0.1)
                input.color: "white"
                hint: Texts.shotCaption
                hintColor: Qt.alpha("white", 0.6)
                text: preview.caption
                onTextEdited: preview.caption = text
                onAccepted: preview.send()
            }
            Pressable {
                id: send
                objectName: "sendShot"
                anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
                width: 44
                height: 44
                radius: 22
                hasVeil: false
                enabled: !preview.isSending
                Accessible.role: Accessible.Button
                Accessible.name: Texts.send
                onClicked: preview.send()

                Rectangle {
                    anchors.fill: parent
                    radius: 22
                    color: Theme.accentColor
                }
                Icon {
                    anchors.centerIn: parent
                    name: "send"
                    size: 20
                    color: Theme.onAccentColor
                }
            }
        }
    }
}
