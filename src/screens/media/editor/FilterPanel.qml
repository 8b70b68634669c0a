import QtQuick
import Kolta.Ui
import Kolta.Screens

// Ready-made looks, each shown on the photo itself.
EditorStrip {
    id: panel

    required property PhotoEditing editing

    implicitHeight: 96
    spacing: 2
    Component.onCompleted: editing.loadFilterSamples(56 * Screen.devicePixelRatio)

    Repeater {
        model: [Texts.withoutFilter, ...panel.editing.filterNames]

        Pressable {
            id: filter

            readonly property bool isChosen: panel.editing.filter === index

            objectName: "filter" + index
            y: 8
            width: 80
            height: 84
            radius: 14
            hasVeil: false
            activeFocusOnTab: isChosen
            Accessible.role: Accessible.RadioButton
            Accessible.name: modelData
            Accessible.checked: isChosen
            onClicked: {
                panel.editing.filter = index
                panel.editing.keep()
            }

            Rectangle {
                x: 9
                y: 2
                width: 62
                height: 62
                radius: 17
                color: "transparent"
                border {
                    width: 2
                    color: filter.isChosen ? EditorTheme.primary : Qt.alpha(EditorTheme.content, filter.isHovered ? 0.3 : 0)
                }
            }
            Loader {
                x: 12
                y: 5
                width: 56
                height: 56
                active: panel.editing.filterSamples.length > index
                sourceComponent: PictureSample { picture: panel.editing.filterSamples[index] }
            }
            Label {
                anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
                width: Math.min(implicitWidth, parent.width - 2)
                text: modelData
                color: filter.isChosen ? EditorTheme.primary : EditorTheme.content
                font.pixelSize: 11
            }
        }
    }
}
