import QtQuick
import Kolta.Ui

// A duration whose digits are all equally wide, so that it stands still while it counts.
Row {
    id: figures

    property string text
    property color color
    property alias font: widest.font

    Accessible.role: Accessible.StaticText
    Accessible.name: text

    Label {
        id: widest
        visible: false
        text: "4"
    }
    Repeater {
        model: figures.text.length
        Label {
            required property int index

            width: text === ":" ? implicitWidth : widest.implicitWidth
            text: figures.text.charAt(index)
            color: figures.color
            font: widest.font
            elide: Text.ElideNone
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
