import QtQuick
import Kolta.Ui
import Kolta.Screens

// How the photo stands, and which part of it is kept.
Column {
    id: panel

    required property PhotoCrop crop
    property bool hasRatios: false

    topPadding: 6

    EditorStrip {
        width: parent.width
        visible: panel.hasRatios
        spacing: 4

        Repeater {
            model: panel.crop.ratioNames

            EditorButton {
                objectName: "ratio" + index
                implicitHeight: 36
                implicitWidth: 72
                isChosen: panel.crop.ratio === index
                activeFocusOnTab: isChosen
                text: modelData
                onClicked: panel.crop.ratio = index
            }
        }
    }
    EditorStrip {
        width: parent.width
        spacing: 8

        EditorButton {
            objectName: "turnPhoto"
            icon: "rotate_90_degrees_ccw"
            text: Texts.turnPhoto
            onClicked: panel.crop.turn(-1)
        }
        EditorButton {
            objectName: "mirrorPhoto"
            icon: "flip"
            text: Texts.mirrorPhoto
            onClicked: panel.crop.mirror()
        }
        EditorButton {
            objectName: "photoRatio"
            icon: "aspect_ratio"
            text: Texts.photoRatio
            isChosen: panel.hasRatios
            onClicked: panel.hasRatios = !panel.hasRatios
        }
        EditorButton {
            objectName: "resetFrame"
            icon: "restart_alt"
            text: Texts.resetPhotoFrame
            onClicked: panel.crop.reset()
        }
    }
}
