import QtQuick
import Kolta.Ui

// Below the photos while some are selected: a caption for them, and the way to send them.
Item {
    id: bar

    property int count: 0
    property int shownCount: 0              // stays while the bar goes
    signal captionEdited(string text)
    signal captionFocused()
    signal sent()

    height: count > 0 ? row.height + 20 : 0
    clip: true
    enabled: count > 0
    onCountChanged: if (count > 0) shownCount = count
    Behavior on height { NumberAnimation { duration: Motion.ms(270); easing.type: Easing.OutQuint } }

    Item {
        id: row
        x: 12
        y: 10
        width: parent.width - 24
        height: Math.max(46, caption.height)

        TextArea {
            id: caption
            objectName: "pickerCaption"
            anchors { left: parent.left; right: send.left; rightMargin: 10; bottom: parent.bottom }
            height: implicitHeight
            maximumHeight: 4 * input.cursorRectangle.height + 2 * padding
            padding: 13
            radius: 22
            hasOutline: false
            hint: Texts.pickerCaption
            onTextEdited: bar.captionEdited(text)
            onActiveFocusChanged: if (activeFocus) bar.captionFocused()
        }
        Pressable {
            id: send
            objectName: "sendPicked"
            anchors { right: parent.right; bottom: parent.bottom }
            width: 46
            height: 46
            radius: 23
            hasVeil: false
            Accessible.role: Accessible.Button
            Accessible.name: Texts.send
            onClicked: bar.sent()

            Rectangle {
                anchors.fill: parent
                radius: 23
                color: Theme.accentColor
            }
            Icon {
                anchors.centerIn: parent
                name: "arrow_upward"
                size: 24
                color: Theme.onAccentColor
            }
            Rectangle {
                anchors { right: parent.right; top: parent.top; rightMargin: -2; topMargin: -2 }
                width: Math.max(18, number.width + 8)
                height: 18
                radius: 9
                color: Theme.foregroundColor

                Text {
                    id: number
                    anchors.centerIn: parent
                    text: bar.shownCount
                    color: Theme.sheetBackgroundColor
                    font { pixelSize: 11; weight: 700 }
                }
            }
        }
    }
}
