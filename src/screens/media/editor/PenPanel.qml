import QtQuick
import Kolta.Ui
import Kolta.Screens

// What one draws with.
Column {
    id: panel

    required property PhotoPen pen
    readonly property bool hasStyle: ![PenShape.Hand, PenShape.Cells, PenShape.Softness].includes(pen.shape)
    readonly property bool hasColor: hasStyle && pen.shape !== PenShape.Eraser
    readonly property var tools: [
        { shape: PenShape.Hand, text: Texts.penHand, icon: "pan_tool" },
        { shape: PenShape.Brush, text: Texts.penBrush, icon: "gesture" },
        { shape: PenShape.Arrow, text: Texts.penArrow },
        { shape: PenShape.Line, text: Texts.penLine },
        { shape: PenShape.Frame, text: Texts.penFrame },
        { shape: PenShape.Circle, text: Texts.penCircle },
        { shape: PenShape.Dashes, text: Texts.penDashes },
        { shape: PenShape.DashDots, text: Texts.penDashDots },
        { shape: PenShape.Hexagon, text: Texts.penHexagon },
        { shape: PenShape.Polygon, text: Texts.penPolygon },
        { shape: PenShape.Cells, text: Texts.penCells, icon: "grid_on" },
        { shape: PenShape.Softness, text: Texts.photoBlur, icon: "blur_on" },
        { shape: PenShape.Eraser, text: Texts.penEraser }
    ]

    spacing: 6
    topPadding: 8

    Item {
        id: style

        readonly property real most: Math.min(width - 32, 640)
        readonly property real side: (width - most) / 2
        readonly property real sliderWidth: (most - fill.width - 32) / 2

        width: parent.width
        height: 44

        EditorSlider {
            objectName: "penWidth"
            x: style.side
            width: style.sliderWidth
            enabled: panel.hasStyle
            opacity: enabled ? 1 : 0.35
            text: Texts.penWidth
            from: 2
            to: 60
            value: panel.pen.width
            valueText: Math.round(value)
            onMoved: value => panel.pen.width = value
        }
        EditorSlider {
            objectName: "penOpacity"
            x: style.side + style.sliderWidth + 16
            width: style.sliderWidth
            enabled: panel.hasColor
            opacity: enabled ? 1 : 0.35
            text: Texts.penOpacity
            value: 1 - panel.pen.opacity
            to: 0.95
            valueText: Math.round(value * 100) + "%"
            onMoved: value => panel.pen.opacity = 1 - value
        }
        EditorButton {
            id: fill
            objectName: "penFill"
            x: style.side + style.most - width
            y: 2
            enabled: panel.pen.canBeFilled
            hasText: false
            isChosen: panel.pen.isFilled
            icon: "format_color_fill"
            text: Texts.penFill
            onClicked: panel.pen.isFilled = !panel.pen.isFilled
        }
    }
    EditorColors {
        width: parent.width
        enabled: panel.hasColor
        opacity: enabled ? 1 : 0.35
        chosen: panel.pen.color
        onPicked: color => panel.pen.color = color
    }
    EditorStrip {
        width: parent.width

        Repeater {
            model: panel.tools

            EditorButton {
                id: tool
                objectName: "pen" + modelData.shape
                activeFocusOnTab: isChosen
                isChosen: panel.pen.shape === modelData.shape
                icon: modelData.icon ?? ""
                text: modelData.text
                onClicked: panel.pen.shape = modelData.shape

                Loader {
                    anchors.fill: parent
                    active: modelData.icon === undefined
                    sourceComponent: PenSign {
                        shape: modelData.shape
                        color: tool.color
                    }
                }
            }
        }
    }
}
