import QtQuick
import Kolta.Ui
import Kolta.Screens

// Says why something was refused; not there while there is nothing to say.
Rectangle {
    id: box

    property alias text: label.text

    width: parent.width
    implicitHeight: label.implicitHeight + 24
    visible: text !== ""
    radius: 12
    color: Qt.alpha(Theme.dangerColor, 0.12)
    border { width: 1; color: Qt.alpha(Theme.dangerColor, 0.3) }
    Accessible.role: Accessible.AlertMessage
    Accessible.name: text

    Label {
        id: label
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter; margins: 12 }
        horizontalAlignment: Text.AlignHCenter
        color: Theme.dangerColor
        font.pixelSize: 14
        wrapMode: Text.Wrap
    }
}
