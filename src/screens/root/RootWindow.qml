import QtQuick
import Kolta.Ui
import Kolta.Screens

AppWindow {
    cover: RootScreen.isLocked ? Qt.resolvedUrl("PinScreen.qml") : ""

    RootScreenView {
        anchors.fill: parent
        focus: true
    }
    Shortcut {                              // where there is no tray, its menu can't end the program
        sequence: "Ctrl+Q"
        onActivated: Qt.quit()
    }
}
