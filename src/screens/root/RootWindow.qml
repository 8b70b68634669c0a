import QtQuick
import Kolta.Ui
import Kolta.Screens

AppWindow {
    id: window

    cover: RootScreen.isLocked ? Qt.resolvedUrl("PinScreen.qml") : ""
    Component.onCompleted: {                // once: later its size is the user's
        width = Math.min(width, Screen.width, Screen.desktopAvailableWidth)
        height = Math.min(height, Screen.height, Screen.desktopAvailableHeight)
    }

    RootScreenView {
        anchors.fill: parent
        focus: true
    }
    EarlyWordsField {
        parent: window.pageLayer
    }
    CallLayer {
        parent: window.pageLayer
        anchors.fill: parent
        z: 1
    }
    Loader {
        parent: window.diagnosticLayer
        anchors.fill: parent
        active: DiagnosticTools.isLogButtonShown
        sourceComponent: DebugFloatingButton {}
    }
    Loader {
        parent: window.diagnosticLayer
        anchors.fill: parent
        active: DiagnosticTools.isFrameMonitorShown
        sourceComponent: FrameMonitor {}
    }
    Shortcut {                              // where there is no tray, its menu can't end the program
        sequence: "Ctrl+Q"
        onActivated: Qt.quit()
    }
}
