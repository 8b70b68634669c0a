import QtQuick
import Kolta.Ui
import Kolta.Screens

// One picture or film, as large as its place allows. It keeps what it showed last when its medium has gone.
Item {
    id: slide

    property StoryMedia media
    property bool isFilm: false
    property bool isFetched: false
    property bool isDrawn: false            // once and for all
    property bool hasFilmBegun: false
    property real shape: 9 / 16             // of the film

    function follow() {
        if (media === null)
            return
        isFetched = media.isFetched
        picture.kind = media.isPictureFile ? "wholeFile" : "whole"
        picture.url = media.picture
        const hasFilmPicture = media.filmSize.width > 0 && GraphicsInfo.api === GraphicsInfo.OpenGL
        if (hasFilmPicture)
            shape = media.filmSize.width / media.filmSize.height
        if (media.isReady && (hasFilmBegun || !hasFilmPicture))
            isDrawn = true
    }

    objectName: "storySlide"
    Component.onCompleted: isFilm = media.isFilm
    onHasFilmBegunChanged: follow()

    Connections {
        target: slide.media
        function onChanged() { slide.follow() }
    }
    CachedImage {
        id: picture
        anchors.fill: parent
        fillMode: Image.PreserveAspectFit
        sourceSize: Qt.size(Screen.width, Screen.height)    // not the window's: it isn't read again while that is resized
        onStatusChanged: if (slide.media !== null && (status === Image.Ready || status === Image.Error)) slide.media.notePictureRead()
    }
    Column {
        objectName: "brokenStory"
        anchors.centerIn: parent
        visible: slide.isDrawn && !slide.isFilm && picture.status !== Image.Ready
        spacing: 12

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "broken_image"
            size: 48
            color: Qt.alpha("white", 0.54)
        }
        Label {
            text: Texts.shownStoryIsBroken
            color: Qt.alpha("white", 0.7)
            font.pixelSize: 14
        }
    }
    Loader {
        anchors.centerIn: parent
        width: Math.min(slide.width, slide.height * slide.shape)
        height: width / slide.shape
        active: slide.isFilm && GraphicsInfo.api === GraphicsInfo.OpenGL
        sourceComponent: VideoSurface {
            player: slide.media !== null ? slide.media.player : null
            onBegun: slide.hasFilmBegun = true
        }
    }
    FilmWaits {
        anchors.centerIn: parent
        isWaiting: slide.media !== null && slide.media.isWaiting
    }
}
