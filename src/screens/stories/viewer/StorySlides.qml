import QtQuick
import Kolta.Screens

// Shows the medium of the current item. The one before stands until that can be drawn, unless it has yet to be fetched.
Item {
    id: slides

    property StoryMedia media
    property StorySlide front               // what is seen
    property StorySlide coming
    readonly property bool hasPicture: front !== null
    readonly property bool isShown: hasPicture && coming === null
    readonly property bool isLongInComing: coming !== null && coming.isFetched

    function drop(slide) {
        if (slide === null)
            return
        slide.visible = false
        slide.destroy()
    }
    function putInFront(slide) {
        const before = front
        front = slide
        drop(before)
    }

    onMediaChanged: {
        if (media === null)                 // the last picture stays while the viewer goes
            return
        const before = coming
        coming = slideComponent.createObject(slides, { media: media })
        drop(before)
    }
    onIsLongInComingChanged: if (isLongInComing) putInFront(null)

    Component {
        id: slideComponent
        StorySlide {
            id: slide
            anchors.fill: parent
            opacity: slides.front === slide ? 1 : isFilm ? 0.002 : 0        // a film begins once its place is drawn
            onIsDrawnChanged: {
                if (slides.coming !== slide)
                    return
                slides.putInFront(slide)
                slides.coming = null
            }
        }
    }
}
