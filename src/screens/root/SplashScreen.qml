import QtQuick
import Kolta.Ui
import Kolta.Screens

Rectangle {
    id: screen

    property bool wasShown: false
    readonly property bool canCheck: wasShown && RootScreen.isReady

    onCanCheckChanged: check.begin()
    color: Theme.scaffoldBackgroundColor

    StartupCheck {
        id: check
    }
    Connections {
        target: screen.Window.window
        enabled: !screen.wasShown
        function onFrameSwapped() { screen.wasShown = true }
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
    Column {
        anchors { centerIn: parent; verticalCenterOffset: titleBar.height / 2 }
        spacing: 24
        Text {
            anchors.horizontalCenter: parent.horizontalCenter
            text: "KOLTA"
            color: Theme.foregroundColor
            font { pixelSize: 48; weight: 200; letterSpacing: 12 }
        }
        HoneycombLoader {
            anchors.horizontalCenter: parent.horizontalCenter
            size: 24
            strokeWidth: 3
        }
    }
}
