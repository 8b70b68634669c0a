import QtQuick
import Kolta.Ui

AppWindow {
    SplashScreen {
        anchors.fill: parent
    }
}
