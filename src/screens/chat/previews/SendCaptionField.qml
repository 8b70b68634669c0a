import QtQuick
import Kolta.Ui
import Kolta.Screens

// The caption in a preview's frame.
FocusScope {
    id: field

    property alias preview: input.preview

    implicitHeight: input.implicitHeight

    Rectangle {
        anchors.fill: parent
        radius: 14
        color: Theme.cardColor
    }
    CaptionInput {
        id: input
        anchors.fill: parent
        focus: true
    }
}
