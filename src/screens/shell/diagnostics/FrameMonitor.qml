import QtQuick
import Kolta.Ui
import Kolta.Screens

// How fluent the window is, over everything. It can be moved out of the way.
Item {
    id: layer

    property bool areTickersShown: false

    Rectangle {
        id: panel
        objectName: "frameMonitor"
        x: 8
        y: 100
        width: lines.width + 16
        height: lines.height + 12
        radius: 8
        color: Qt.alpha("black", 0.72)
        border { width: 1; color: Qt.alpha("white", 0.2) }

        FrameMeter {
            id: meter
        }
        Column {
            id: lines
            x: 8
            y: 6

            component Line: Label {
                font { family: "monospace"; pixelSize: 10 }
            }
            Repeater {
                model: meter.lines
                Line {
                    text: modelData.text
                    color: modelData.color
                }
            }
            Line {
                objectName: "tickerNames"
                width: Math.min(implicitWidth, 220)
                visible: layer.areTickersShown
                text: Texts.tickersHidden       // the toolkit doesn't name what it animates
                color: Theme.logNoticeColor
            }
        }
        MouseArea {
            property bool wasDragged: false

            anchors.fill: parent
            drag { target: panel; onActiveChanged: if (drag.active) wasDragged = true }
            onPressed: wasDragged = false
            onClicked: {
                if (wasDragged)
                    return
                layer.areTickersShown = !layer.areTickersShown
                meter.tellTickers()
            }
            onPressAndHold: if (!wasDragged) meter.clearPictures()
            onDoubleClicked: {
                layer.areTickersShown = !layer.areTickersShown          // its first click was no click
                meter.toggleFrameLog()
            }
        }
    }
}
