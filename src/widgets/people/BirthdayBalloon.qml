import QtQuick
import Kolta.Ui

// It's this person's birthday.
Item {
    id: balloon

    property real size: 18

    implicitWidth: size
    implicitHeight: size
    Accessible.role: Accessible.Graphic
    Accessible.name: Texts.birthdayToday

    BalloonPainter {
        anchors.centerIn: parent
        width: 2 * balloon.size
        height: 2 * balloon.size
        color: "#e0524a"
        stringColor: Qt.alpha(Theme.dark ? "#8e8e93" : "#6c6c70", 0.75)
    }
}
