import QtQuick
import Kolta.Ui

// Somebody is there: a dot, or a small screen for who sits at a computer.
Rectangle {
    id: dot

    property real size: 14
    property color ringColor: Theme.surfaceColor
    property color dotColor: Theme.accentColor
    property string platform
    readonly property bool isDesktop: platform === "desktop"

    width: isDesktop ? size + 5 : size
    height: isDesktop ? size + 2 : size
    radius: isDesktop ? height / 3 : size / 2
    color: isDesktop ? ringColor : dotColor
    border { width: isDesktop ? 0 : 2; color: ringColor }

    Icon {
        anchors.centerIn: parent
        visible: dot.isDesktop
        name: "desktop_windows"
        size: dot.size
        color: dot.dotColor
    }
}
