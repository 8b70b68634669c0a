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
        color: Theme.balloonColor
        stringColor: Qt.alpha(Theme.textSecondaryColor, 0.75)
    }
}
