import QtQuick
import Kolta.Ui

Pressable {
    id: row

    property alias text: label.text
    property alias icon: sign.name
    property bool hasLine: false            // above it

    width: parent.width
    height: label.implicitHeight + 26
    radius: 14
    hasFocusRing: false
    Accessible.role: Accessible.Button
    Accessible.name: text

    Divider {
        width: parent.width
        visible: row.hasLine
        color: Qt.alpha(Theme.textSecondaryColor, 0.18)
    }
    Label {
        id: label
        x: 16
        width: sign.x - x - 8
        anchors.verticalCenter: parent.verticalCenter
        color: Theme.dangerRowColor
        font { pixelSize: 15; weight: 500 }
    }
    Icon {
        id: sign
        x: row.width - width - 16
        anchors.verticalCenter: parent.verticalCenter
        size: 19
        color: Theme.dangerRowColor
    }
}
