import QtQuick
import Kolta.Ui
import Kolta.Screens

AppWindow {
    cover: RootScreen.isLocked ? Qt.resolvedUrl("PinScreen.qml") : ""

    RootScreenView {
        anchors.fill: parent
    }
}
