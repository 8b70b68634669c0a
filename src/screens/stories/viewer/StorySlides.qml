import QtQuick
import Kolta.Screens

// Shows the medium of the current item. The one before stands until that can be drawn, unless it is long in coming.
Item {
    id: slides

    property StoryMedia media
    property StorySlide front               // what is seen
    property StorySlide coming
    readonly property bool hasPicture: front !== null
    readonly property bool isShown: hasPicture && coming === null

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

    Timer {
        running: slides.coming !== null && slides.coming.isFetched
        interval: 600                       // most films begin before that, also while they still arrive
        onTriggered: slides.putInFront(null)
    }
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
