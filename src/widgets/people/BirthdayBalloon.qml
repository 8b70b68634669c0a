import QtQuick
import Kolta.Ui

// It's this person's birthday.
BalloonPainter {
    property real size: 18

    implicitWidth: size
    implicitHeight: size
    color: "#e0524a"
    stringColor: Qt.alpha(Theme.dark ? "#8e8e93" : "#6c6c70", 0.75)
    Accessible.role: Accessible.Graphic
    Accessible.name: "Сегодня день рождения"
}
