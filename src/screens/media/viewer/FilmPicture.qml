import QtQuick
import Kolta.Ui
import Kolta.Screens

// The picture of a film, as large as its place allows.
Item {
    id: place

    property WatchedFilm film

    function restUnlessSeen() {
        const isAway = [Window.Hidden, Window.Minimized].includes(place.Window.visibility)
        if (film !== null && (isAway || KeyboardFocus.cover !== null || Attendance.isBehindLock))
            film.rest()
    }

    onVisibleChanged: if (!visible && film !== null) film.rest()        // a page has opened over it

    Loader {
        anchors.centerIn: parent
        width: place.film ? Math.min(place.width, place.height * place.film.shape) : 0
        height: place.film ? width / place.film.shape : 0
        active: place.film !== null && GraphicsInfo.api === GraphicsInfo.OpenGL
        opacity: place.film && place.film.isReady ? 1 : 0.01        // a film begins once its place is drawn
        sourceComponent: VideoSurface { player: place.film.player }
    }
    Icon {
        objectName: "filmWithoutPicture"
        anchors.centerIn: parent
        visible: place.film !== null && !place.film.hasPicture
        name: "music_note"
        size: 96
        color: Qt.alpha("white", 0.54)
    }
    Connections {
        target: place.Window.window
        function onVisibilityChanged() { place.restUnlessSeen() }
    }
    Connections {                           // the program is locked
        target: KeyboardFocus
        function onCoverChanged() { place.restUnlessSeen() }
    }
    Connections {                           // the desktop is
        target: Attendance
        function onLockChanged() { place.restUnlessSeen() }
    }
}
