import QtQuick
import Kolta.Ui
import Kolta.Screens

Item {
    id: panel

    required property PhotoEditing editing

    implicitHeight: 64

    EditorSlider {
        objectName: "blurSlider"
        anchors.centerIn: parent
        width: Math.min(parent.width - 32, 480)
        text: Texts.photoBlur
        value: panel.editing.blur
        onMoved: value => panel.editing.blur = value
        onSettled: panel.editing.keep()
    }
}
