import QtQuick
import Kolta.Ui

// A raised pill that holds a row of content and can be pressed.
Pressable {
    id: capsule

    property color accentColor: "transparent"
    property real leftPadding: 0
    property real rightPadding: 0
    property real topPadding: 0
    property real bottomPadding: 0
    default property alias content: inside.data
    readonly property bool hasAccent: accentColor.a > 0

    implicitWidth: inside.childrenRect.width + leftPadding + rightPadding
    implicitHeight: 52
    radius: height / 2

    RoundedBox {
        z: -1
        anchors.fill: parent
        radius: capsule.radius
        color: Theme.cardColor
        borderColor: capsule.hasAccent ? Qt.alpha(capsule.accentColor, 0.6) : Qt.alpha(Theme.foregroundColor, 0.08)
        borderWidth: capsule.hasAccent ? 1 : 0.6
        shadowColor: Qt.alpha("black", Theme.dark ? 0.38 : 0.14)
        shadowOffset: 5
        shadowBlur: 16
    }
    Item {
        id: inside
        anchors {
            fill: parent
            leftMargin: capsule.leftPadding; rightMargin: capsule.rightPadding
            topMargin: capsule.topPadding; bottomMargin: capsule.bottomPadding
        }
    }
}
