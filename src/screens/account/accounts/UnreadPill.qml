import QtQuick
import Kolta.Ui

// How many messages wait for an account.
Rectangle {
    id: pill

    required property int count
    property bool isQuiet: false            // nobody wants to be told

    visible: count > 0
    implicitWidth: Math.max(height, number.implicitWidth + 12)
    implicitHeight: 20
    radius: height / 2
    color: isQuiet ? Qt.alpha(Theme.textSecondaryColor, 0.2) : Theme.accentColor

    Label {
        id: number
        anchors.centerIn: parent
        text: pill.count >= 1000 ? "999+" : pill.count
        color: pill.isQuiet ? Theme.foregroundColor : Theme.nightColor
        font { pixelSize: 12; weight: 700 }
    }
}
