import QtQuick
import Kolta.Ui
import Kolta.Screens

// The colours of pens and texts.
EditorStrip {
    id: colors

    property color chosen
    signal picked(color color)

    implicitHeight: 40
    spacing: 4
    Accessible.name: Texts.penColor

    Repeater {
        model: EditorTheme.penColors

        Pressable {
            id: pot

            readonly property bool isChosen: Qt.colorEqual(colors.chosen, modelData)

            objectName: "penColor" + index
            width: 36
            height: 36
            radius: 18
            hasVeil: false
            activeFocusOnTab: isChosen
            Accessible.role: Accessible.RadioButton
            Accessible.name: Texts.penColor + " " + modelData
            Accessible.checked: isChosen
            onClicked: colors.picked(modelData)

            Rectangle {
                anchors { fill: parent; margins: pot.isChosen ? 2 : 5 }
                radius: width / 2
                color: "transparent"
                border { width: 2; color: pot.isChosen ? EditorTheme.content : "transparent" }
            }
            Rectangle {
                anchors { fill: parent; margins: pot.isHovered && !pot.isChosen ? 5 : 6 }
                radius: width / 2
                color: modelData
                border { width: 1; color: Qt.alpha(EditorTheme.content, 0.3) }
            }
        }
    }
}
