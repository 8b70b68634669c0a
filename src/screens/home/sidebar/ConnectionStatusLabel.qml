import QtQuick
import Kolta.Ui
import Kolta.Screens

// The state of the connection, in a word. It breathes while that changes.
Text {
    id: label

    signal held()

    readonly property int status: NetworkState.connectionStatus
    readonly property var words: [          // in the order of ConnectionStatus
        { text: Texts.connectionGood, color: Theme.accentTextColor },
        { text: Texts.connectionSlow, color: Theme.slowConnectionColor },
        { text: Texts.connectionUpdating, color: Theme.textSecondaryColor, isMoving: true },
        { text: Texts.connectionStarting, color: Theme.textSecondaryColor, isMoving: true },
        { text: Texts.connectionOffline, color: Theme.noConnectionColor },
        { text: Texts.connectionSmart, color: Theme.smartConnectionColor }
    ]
    readonly property bool isMoving: words[status].isMoving === true

    objectName: "connectionStatus"
    text: words[status].text
    color: words[status].color
    opacity: isMoving ? 0.5 + 0.5 * breath : 1
    font { pixelSize: 10; weight: 500; letterSpacing: 0.8 }

    property real breath: 0
    SequentialAnimation on breath {
        running: label.isMoving && label.visible && Attendance.isHere       // some networks let no connection through for days
        loops: Animation.Infinite
        NumberAnimation { from: 0; to: 1; duration: 1100 }
        NumberAnimation { from: 1; to: 0; duration: 1100 }
    }
    MouseArea {
        anchors { fill: parent; margins: -8 }
        onPressAndHold: label.held()
    }
}
