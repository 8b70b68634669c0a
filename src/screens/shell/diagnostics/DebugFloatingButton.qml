import QtQuick
import Kolta.Ui
import Kolta.Screens

// Leads from anywhere to the diagnostic log, and shows how long it is. It can be moved out of the way.
Item {
    id: layer

    property point place: Qt.point(20, 120)

    function held(value, room) { return Math.max(0, Math.min(value, room - button.width)) }

    Item {
        id: button
        objectName: "debugButton"
        x: layer.held(layer.place.x, layer.width)
        y: layer.held(layer.place.y, layer.height)
        width: 42
        height: 42
        opacity: area.isDragged ? 1 : 0.78

        RoundedBox {
            anchors.fill: parent
            radius: 21
            color: Qt.alpha("black", 0.7)
            borderColor: Theme.accentColor
            borderWidth: 1
            shadowColor: Qt.alpha("black", 0.35)
            shadowOffset: 2
            shadowBlur: 6
        }
        Icon {
            anchors.centerIn: parent
            name: "bug_report"
            size: 22
            color: Theme.accentColor
        }
        Rectangle {
            objectName: "debugCount"
            anchors { right: parent.right; top: parent.top; rightMargin: -4; topMargin: -4 }
            visible: count.entries > 0
            width: Math.max(16, count.implicitWidth + 6)
            height: 14
            radius: 7
            color: Theme.dangerColor

            Label {
                id: count

                property int entries: DiagnosticTools.logLength()

                anchors.centerIn: parent
                text: entries >= 1000 ? "999+" : entries
                color: "white"
                font { pixelSize: 9; weight: 700 }
            }
        }
        MouseArea {
            id: area

            property point grip
            property bool isDragged: false

            anchors.fill: parent
            Accessible.role: Accessible.Button
            Accessible.name: Texts.debugLog
            onPressed: mouse => grip = Qt.point(mouse.x, mouse.y)
            onPositionChanged: mouse => {
                const x = mouse.x - grip.x, y = mouse.y - grip.y
                if (!isDragged && Math.max(Math.abs(x), Math.abs(y)) < Qt.styleHints.startDragDistance)
                    return
                isDragged = true
                layer.place = Qt.point(layer.held(button.x + x, layer.width), layer.held(button.y + y, layer.height))
            }
            onReleased: {
                if (!isDragged)
                    Navigator.push("DebugLogScreen")
                isDragged = false
            }
            onCanceled: isDragged = false
        }
    }
    Timer {
        interval: 500
        running: true
        repeat: true
        onTriggered: count.entries = DiagnosticTools.logLength()
    }
}
