import QtQuick
import Kolta.Ui
import Kolta.Screens

// The picture of a film, as large as its place allows.
Item {
    id: place

    property WatchedFilm film
    property mediaTile still                // stands for it until it is drawn
    property Item seen: null                // so does this, which is closer to what comes
    readonly property bool hasPicture: film !== null && film.hasPicture && !film.hasFailed
    readonly property bool isDrawn: hasPicture && film.isDrawn

    // Neither in the tray, nor locked, nor below another page.
    readonly property bool isSeen: visible && Attendance.isOnScreen && KeyboardFocus.cover === null

    Loader {
        anchors.fill: parent
        active: place.still.url !== "" && place.hasPicture && !place.isDrawn
        sourceComponent: CachedImage {
            url: place.still.url
            cacheKey: place.still.cacheKey
            kind: "whole"
            fillMode: Image.PreserveAspectFit
            sourceSize: Qt.size(Screen.width, Screen.height)
        }
    }
    Loader {
        anchors.centerIn: parent
        active: place.seen !== null && place.hasPicture && !place.isDrawn
        sourceComponent: ShaderEffectSource {
            readonly property real growth: Math.min(place.width / place.seen.width, place.height / place.seen.height)
            width: place.seen.width * growth
            height: place.seen.height * growth
            sourceItem: place.seen
            live: false
        }
    }
    Loader {
        anchors.centerIn: parent
        width: place.film ? Math.min(place.width, place.height * place.film.shape) : 0
        height: place.film ? width / place.film.shape : 0
        active: place.film !== null && GraphicsInfo.api === GraphicsInfo.OpenGL
        opacity: place.isDrawn ? 1 : 0.01       // a film begins once its place is drawn
        sourceComponent: VideoSurface {
            player: place.film.player
            onBegun: place.film.isDrawn = true
        }
    }
    Icon {
        objectName: "filmWithoutPicture"
        anchors.centerIn: parent
        visible: place.film !== null && !place.film.hasPicture
        name: "music_note"
        size: 96
        color: Qt.alpha("white", 0.54)
    }
    FilmWaits {
        anchors.centerIn: parent
        isWaiting: place.film !== null && place.film.isWaiting
    }
    Binding {
        target: place.film
        property: "isSeen"
        value: place.isSeen
        when: place.film !== null
        restoreMode: Binding.RestoreNone
    }
}
