import QtQuick
import Kolta.Ui
import Kolta.Screens

// How a text on the photo looks.
Column {
    id: panel

    required property CaptionEntry entry
    readonly property var alignments: [
        { value: Qt.AlignHCenter, icon: "format_align_center" },
        { value: Qt.AlignLeft, icon: "format_align_left" },
        { value: Qt.AlignRight, icon: "format_align_right" }
    ]
    readonly property int alignment: alignments.findIndex(alignment => alignment.value === entry.words.alignment)

    topPadding: 8
    spacing: 6

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 8

        EditorSlider {
            objectName: "captionSize"
            width: Math.min(panel.width - 32 - 96, 400)
            text: Texts.captionSize
            from: 14
            to: 96
            value: panel.entry.words.size
            valueText: Math.round(value)
            onMoved: value => panel.entry.words.size = Math.round(value)
        }
        EditorButton {
            objectName: "captionAlignment"
            y: 2
            hasText: false
            icon: panel.alignments[panel.alignment].icon
            text: Texts.captionAlignment
            onClicked: panel.entry.words.alignment = panel.alignments[(panel.alignment + 1) % 3].value
        }
        EditorButton {
            objectName: "captionPlate"
            y: 2
            hasText: false
            isChosen: panel.entry.words.hasPlate
            icon: "font_download"
            text: Texts.captionPlate
            onClicked: panel.entry.words.hasPlate = !panel.entry.words.hasPlate
        }
    }
    EditorColors {
        width: parent.width
        chosen: panel.entry.words.color
        onPicked: color => panel.entry.words.color = color
    }
}
