import QtQuick
import Kolta.Ui
import Kolta.Screens

// Light and colours, one slider for each.
Column {
    id: panel

    required property PhotoEditing editing
    property int kind: 0
    readonly property var kinds: [
        { icon: "brightness_6", text: Texts.tuneBrightness },
        { icon: "contrast", text: Texts.tuneContrast },
        { icon: "water_drop", text: Texts.tuneSaturation },
        { icon: "exposure", text: Texts.tuneExposure },
        { icon: "color_lens", text: Texts.tuneHue },
        { icon: "thermostat", text: Texts.tuneTemperature },
        { icon: "details", text: Texts.tuneSharpness, isPositive: true },
        { icon: "cloud", text: Texts.tuneFade, isPositive: true },
        { icon: "light_mode", text: Texts.tuneLuminance }
    ]

    topPadding: 8
    spacing: 6

    EditorSlider {
        objectName: "tuningSlider"
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width - 32, 480)
        text: panel.kinds[panel.kind].text
        from: panel.kinds[panel.kind].isPositive ? 0 : -1
        origin: 0
        value: panel.editing.tuning[panel.kind]
        onMoved: value => panel.editing.tune(panel.kind, value)
        onSettled: panel.editing.keep()
    }
    EditorStrip {
        width: parent.width

        Repeater {
            model: panel.kinds

            EditorButton {
                id: kind
                objectName: "tuning" + index
                activeFocusOnTab: isChosen
                isChosen: panel.kind === index
                icon: modelData.icon
                text: modelData.text
                onClicked: panel.kind = index

                Rectangle {                     // changed
                    anchors { right: parent.right; rightMargin: -5; top: parent.top }
                    width: 6
                    height: 6
                    radius: 3
                    visible: panel.editing.tuning[index] !== 0
                    color: EditorTheme.primary
                }
            }
        }
    }
}
