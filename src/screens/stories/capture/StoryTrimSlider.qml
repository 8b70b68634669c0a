import QtQuick
import Kolta.Ui
import Kolta.Screens

// The whole film as a strip of its pictures, with a frame around the part that is chosen.
Item {
    id: slider

    required property StoryTrimmer trimmer
    readonly property real side: 14
    readonly property real pixelsPerMs: film.width / Math.max(1, trimmer.duration)
    readonly property real from: side + trimmer.start * pixelsPerMs
    readonly property real to: side + trimmer.end * pixelsPerMs

    height: 68

    Row {
        id: film
        x: slider.side
        width: slider.width - 2 * slider.side
        height: 40

        Repeater {
            model: slider.trimmer.frameCount

            Rectangle {
                required property int index

                width: film.width / slider.trimmer.frameCount
                height: film.height
                color: Theme.unloadedPictureColor

                CachedImage {
                    anchors.fill: parent
                    url: slider.trimmer.frames[parent.index] ?? ""
                    kind: "wholeFile"
                    sourceSize: Qt.size(160, 160)
                }
            }
        }
    }
    Rectangle {
        x: film.x
        width: slider.from - x
        height: film.height
        color: Qt.alpha("black", 0.6)
    }
    Rectangle {
        x: slider.to
        width: film.x + film.width - x
        height: film.height
        color: Qt.alpha("black", 0.6)
    }
    StoryTrimGrip {
        objectName: "trimStart"
        x: slider.from - width
        grip: StoryTrimmer.Start
        Accessible.name: Texts.storyTrimStart
    }
    StoryTrimGrip {
        objectName: "trimmedPart"
        x: slider.from
        width: slider.to - slider.from
        grip: StoryTrimmer.Whole
        Accessible.name: Texts.storyTrimmedPart
    }
    StoryTrimGrip {
        objectName: "trimEnd"
        x: slider.to
        grip: StoryTrimmer.End
        Accessible.name: Texts.storyTrimEnd
    }
    Rectangle {
        x: Math.max(slider.from, Math.min(slider.side + slider.trimmer.position * slider.pixelsPerMs, slider.to - width))
        y: -2
        width: 2
        height: film.height + 4
        radius: 1
        color: Theme.accentColor
    }
    Repeater {
        id: labels
        model: slider.trimmer.timeLine

        Label {
            required property int index
            required property string modelData

            x: film.x + (film.width - width) * index / Math.max(1, labels.count - 1)
            y: film.height + 4
            text: modelData
            color: Qt.alpha("white", 0.6)
            font.pixelSize: 11
        }
    }
}
