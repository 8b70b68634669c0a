import QtQuick
import Kolta.Ui

// What the dialogs have in common that ask for the last digits of a number that calls, or for those of a message.
Column {
    id: code

    property alias text: field.text
    property string question
    property string heading                 // above it
    signal confirmed()

    function takeFocus() { field.forceActiveFocus() }

    width: parent.width
    spacing: 14

    Rectangle {
        width: parent.width
        height: words.height + 24
        radius: 12
        color: Theme.inputFillColor
        Column {
            id: words
            anchors { left: parent.left; right: parent.right; margins: 12; verticalCenter: parent.verticalCenter }
            spacing: 4
            Label {
                width: parent.width
                visible: text !== ""
                text: code.heading
                horizontalAlignment: Text.AlignHCenter
                font { pixelSize: 15; weight: 600 }
            }
            Label {
                width: parent.width
                text: code.question
                color: Theme.textSecondaryColor
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                font.pixelSize: 14
                lineHeight: 1.2
            }
        }
    }
    TextField {
        id: field
        objectName: "phoneCode"
        anchors.horizontalCenter: parent.horizontalCenter
        width: 180
        implicitHeight: 52
        maximumLength: 4
        validator: RegularExpressionValidator { regularExpression: /[0-9]*/ }
        inputMethodHints: Qt.ImhDigitsOnly
        input.horizontalAlignment: TextInput.AlignHCenter
        input.font { pixelSize: 24; weight: 600; letterSpacing: 6 }
        hint: "_ _ _ _"
        hintSize: 22
        Accessible.name: code.question
        onAccepted: code.confirmed()
    }
    Button {
        objectName: "confirmPhone"
        width: parent.width
        text: Texts.confirm
        color: Theme.accentColor
        textColor: Theme.onAccentColor
        onClicked: code.confirmed()
    }
}
