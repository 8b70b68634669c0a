import QtQuick
import Kolta.Ui

// People side by side, each a little over the one before.
Item {
    id: faces

    required property var people            // with names and avatarUrls
    property real size: 24
    property real edge: 1                   // of the card's colour around each; a single face needs none
    property real letterSize: 11
    property color letterColor: Theme.foregroundColor

    implicitWidth: people.length > 0 ? size + 14 * (people.length - 1) : 0
    implicitHeight: size

    Repeater {
        model: faces.people

        Rectangle {
            x: 14 * index
            width: faces.size
            height: faces.size
            radius: faces.size / 2
            color: faces.edge > 0 ? Theme.cardColor : "transparent"

            AvatarCircle {
                anchors.centerIn: parent
                size: faces.size - 2 * faces.edge
                radius: size / 2
                color: Qt.tint(Theme.cardColor, Qt.alpha(Theme.textSecondaryColor, 0.3))
                url: modelData.avatarUrl
                name: modelData.name
                letterSize: faces.letterSize
                letterColor: faces.letterColor
            }
        }
    }
}
