import QtQuick
import Kolta.Ui

// An answer on its way from the button to the author's picture. It goes by itself.
RoundedBox {
    id: pill

    property alias text: label.text
    property point from
    property point to
    property real way: 0

    function along(start, control, end) { return (1 - way) * (1 - way) * start + 2 * (1 - way) * way * control + way * way * end }

    objectName: "storyReplyFlight"
    x: along(from.x, (from.x + to.x) / 2, to.x) - width / 2
    y: along(from.y, (from.y + to.y) / 2 - 80, to.y) - 22
    width: label.width + 28
    height: 36
    scale: 1 - 0.78 * way
    opacity: 1 - Math.max(0, way - 0.55) / 0.45
    radius: 18
    color: Theme.accentColor
    shadowColor: Qt.alpha(Theme.accentColor, 0.5)
    shadowBlur: 16

    RichText {
        id: label
        anchors.centerIn: parent
        width: Math.min(implicitWidth, 152)
        color: "white"
        font { pixelSize: 14; weight: 500 }
        maximumLineCount: 1
    }
    NumberAnimation on way {
        to: 1
        duration: Math.max(1, Motion.ms(420))
        easing.type: Easing.OutQuint
        onFinished: pill.destroy()
    }
}
