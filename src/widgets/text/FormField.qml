import QtQuick
import Kolta.Ui

// A line of input that names itself: the label rises when there is something to read below it, and an error follows
// under the line.
Column {
    id: field

    property alias text: line.text
    property alias line: line
    property alias input: line.input
    property alias icon: line.icon
    property alias isPassword: line.isPassword
    property alias inputMethodHints: line.inputMethodHints
    property string label
    property string hint
    property string errorText
    property Item next                      // the field that takes the keyboard after Enter
    signal accepted()                       // Enter, where nothing is next

    readonly property bool isEmpty: line.input.length === 0 && line.input.preeditText === ""
    readonly property bool isRaised: line.input.activeFocus || !isEmpty

    spacing: 4

    Item {
        width: field.width
        height: 52

        TextField {
            id: line
            anchors.fill: parent
            hasError: field.errorText !== ""
            input.anchors.verticalCenterOffset: 8
            Accessible.name: field.label
            onAccepted: {
                if (field.next)
                    field.next.input.forceActiveFocus()
                else
                    field.accepted()
            }
        }
        Label {
            id: label

            property real rise: field.isRaised ? 1 : 0          // moves alone: the first layout changes the height, too
            Behavior on rise { NumberAnimation { duration: Motion.ms(120) } }

            x: 40
            y: 7 * rise + (parent.height - height) / 2 * (1 - rise)
            width: parent.width - x - (line.isPassword ? 44 : 12)
            text: field.label
            color: field.errorText !== "" ? Theme.errorColor : Theme.textSecondaryColor
            font.pixelSize: Math.round(15 - 3 * rise)
        }
        Label {
            x: 43                           // beside the text cursor
            anchors { verticalCenter: parent.verticalCenter; verticalCenterOffset: 8 }
            width: label.width
            visible: line.input.activeFocus && field.isEmpty
            text: field.hint
            color: Theme.textSecondaryColor
            opacity: 0.6
            font.pixelSize: 14
        }
    }
    Label {
        x: 12
        width: field.width - 24
        visible: text !== ""
        text: field.errorText
        color: Theme.errorColor
        font.pixelSize: 12
        wrapMode: Text.Wrap
    }
}
