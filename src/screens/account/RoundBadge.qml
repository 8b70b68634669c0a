import QtQuick
import Kolta.Ui
import Kolta.Screens

// Good news in a picture.
Rectangle {
    property alias icon: picture.name

    anchors.horizontalCenter: parent.horizontalCenter
    width: 64
    height: 64
    radius: 32
    color: Qt.alpha(Theme.accentColor, 0.15)

    Icon {
        id: picture
        anchors.centerIn: parent
        size: 32
        color: Theme.accentColor
    }
}
