import QtQuick
import Kolta.Ui
import Kolta.Screens

// A film that can't be seen yet, or not at all.
Item {
    id: state

    required property WatchedFilm film
    property bool isLate: false             // most are there before that could be read

    width: 260
    height: 160

    Timer {
        running: state.visible && !state.film.hasFailed
        interval: 400
        onRunningChanged: if (running) state.isLate = false
        onTriggered: state.isLate = true
    }
    Rectangle {                             // a still picture may lie below
        anchors { fill: loader; margins: -12; bottomMargin: percent.visible ? -38 : -12 }
        visible: loader.visible
        radius: 16
        color: Qt.alpha("black", 0.45)
    }
    HoneycombLoader {
        id: loader
        anchors.centerIn: parent
        visible: !state.film.hasFailed && state.isLate
        size: 48
        colors: ["white", "white"]
        trackColor: Qt.alpha("white", 0.24)
        progress: state.film.progress > 0 ? state.film.progress : null
    }
    Text {
        id: percent
        anchors { horizontalCenter: parent.horizontalCenter; top: loader.bottom; topMargin: 10 }
        visible: loader.visible && state.film.progress > 0
        text: Math.floor(state.film.progress * 100) + "%"
        color: "white"
        font.pixelSize: 13
    }
    Pressable {
        objectName: "filmAgain"
        anchors.fill: parent
        visible: state.film.hasFailed
        radius: 16
        Accessible.role: Accessible.Button
        Accessible.name: Texts.tryAgain
        onClicked: state.film.retry()

        Column {
            anchors.centerIn: parent
            spacing: 12

            Icon {
                anchors.horizontalCenter: parent.horizontalCenter
                name: "error_outline"
                size: 48
                color: Qt.alpha("white", 0.7)
            }
            Text {
                anchors.horizontalCenter: parent.horizontalCenter
                text: state.film.error
                color: "white"
                font.pixelSize: 14
            }
            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                width: again.width + 28
                height: 36
                radius: 18
                color: Qt.alpha("white", 0.14)
                Row {
                    id: again
                    anchors.centerIn: parent
                    spacing: 6
                    Icon {
                        name: "refresh"
                        size: 20
                        color: "white"
                    }
                    Text {
                        anchors.verticalCenter: parent.verticalCenter
                        text: Texts.tryAgain
                        color: "white"
                        font { pixelSize: 14; weight: 600 }
                    }
                }
            }
        }
    }
}
