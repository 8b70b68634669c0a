import QtQuick
import Kolta.Ui
import Kolta.Screens

// A block of code in a message, with a button that copies it.
Rectangle {
    id: block

    property string code
    property alias runs: lines.runs         // what is shown of it
    property string language
    property int fontSize: 15

    implicitWidth: Math.max(lines.implicitWidth, label.implicitWidth + 8 + copy.width) + 18
    implicitHeight: head.height + 4 + lines.height + 16
    radius: 8
    color: Qt.alpha("black", Theme.dark ? 0.28 : 0.06)

    Item {
        id: head
        anchors { left: parent.left; leftMargin: 10; right: parent.right; rightMargin: 8; top: parent.top; topMargin: 8 }
        height: copy.height

        Label {
            id: label
            anchors { left: parent.left; right: copy.left; verticalCenter: parent.verticalCenter }
            text: block.language !== "" ? block.language : Texts.code
            color: Theme.textSecondaryColor
            font { pixelSize: 11; letterSpacing: 0.3 }
        }
        Pressable {
            id: copy
            objectName: "copyCodeButton"
            anchors.right: parent.right
            width: copyRow.width + 8
            height: copyRow.height + 8
            radius: 6
            Accessible.role: Accessible.Button
            Accessible.name: copyLabel.text
            onClicked: {
                Clipboard.setText(block.code)
                AppToast.show(Texts.codeCopied)
            }

            Row {
                id: copyRow
                anchors.centerIn: parent
                spacing: 4
                Icon {
                    anchors.verticalCenter: parent.verticalCenter
                    name: "content_copy"
                    size: 14
                    color: Theme.textSecondaryColor
                }
                Label {
                    id: copyLabel
                    anchors.verticalCenter: parent.verticalCenter
                    text: Texts.copyCode
                    color: Theme.textSecondaryColor
                    font.pixelSize: 11
                }
            }
        }
    }
    RichText {
        id: lines
        anchors { left: parent.left; leftMargin: 10; right: parent.right; rightMargin: 8; top: head.bottom; topMargin: 4 }
        font.pixelSize: block.fontSize
        isCode: true
        selectable: true
    }
}
