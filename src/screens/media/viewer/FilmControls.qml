import QtQuick
import Kolta.Ui
import Kolta.Screens

// Under a film that fills the window: its course, and what can be done with it.
ViewerShade {
    id: controls

    required property WatchedFilm film
    property bool isSaving: false
    property bool canForward: false
    property bool canDelete: false
    signal saved()
    signal forwarded()
    signal deleted()

    CourseSlider {
        anchors { left: parent.left; right: parent.right; bottom: row.top; leftMargin: 24; rightMargin: 24; bottomMargin: 2 }
        objectName: "filmCourse"
        length: controls.film.duration
        position: controls.film.position
        onSought: position => controls.film.seek(position)
    }
    Item {
        id: row
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; leftMargin: 20; rightMargin: 20; bottomMargin: 16 }
        height: 40

        Row {
            spacing: 10
            ViewerButton {
                objectName: "saveFilm"
                width: 40
                icon: "download"
                Accessible.name: Texts.save
                isBusy: controls.isSaving
                onClicked: controls.saved()
            }
            ViewerButton {
                objectName: "forwardFilm"
                width: 40
                visible: controls.canForward
                icon: "forward"
                Accessible.name: Texts.forward
                onClicked: controls.forwarded()
            }
        }
        Row {
            anchors.centerIn: parent
            spacing: 14

            Row {
                anchors.verticalCenter: parent.verticalCenter
                Text {
                    text: controls.film.time
                    color: "white"
                    font.pixelSize: 13
                }
                Text {
                    text: " / " + controls.film.length
                    color: Qt.alpha("white", 0.54)
                    font.pixelSize: 13
                }
            }
            ViewerButton {
                objectName: "playFilm"
                width: 40
                icon: controls.film.isPlaying ? "pause" : "play_arrow"
                Accessible.name: Texts.playFilm
                onClicked: controls.film.toggle()
            }
        }
        ViewerButton {
            objectName: "deleteFilm"
            anchors.right: parent.right
            width: 40
            visible: controls.canDelete
            icon: "delete"
            isDanger: true
            Accessible.name: Texts.delete
            onClicked: controls.deleted()
        }
    }
}
