import QtQuick
import Kolta.Ui

// One box for each digit of a code. Whoever types goes on from box to box.
Row {
    id: boxes

    property int count: 6
    property string code                    // the digits that are there
    signal completed()                      // by typing or pasting the last one

    function clear() {
        for (let i = 0; i < count; ++i)
            repeater.itemAt(i).input.clear()
        read()
    }
    function focusFirst() { repeater.itemAt(0).input.forceActiveFocus() }
    function paste() {                      // a whole code, from the clipboard
        pasted.clear()
        pasted.paste()
        const digits = pasted.text.replace(/[^0-9]/g, "").slice(0, count)
        if (digits === "")
            return
        for (let i = 0; i < count; ++i)
            repeater.itemAt(i).input.text = digits.charAt(i)
        repeater.itemAt(Math.min(digits.length, count - 1)).input.forceActiveFocus()
        read()
        if (code.length === count)
            completed()
    }
    // A digit over another one takes its place. Over a whole code it begins a new one, which else would be handed on at
    // once, with the old digits in it.
    function replace(index, digit) {
        const place = code.length === count ? 0 : index
        if (code.length === count)
            clear()
        repeater.itemAt(place).input.text = digit
        repeater.itemAt(Math.min(place + 1, count - 1)).input.forceActiveFocus()
        read()
    }
    function read() {
        let digits = ""
        for (let i = 0; i < count; ++i)
            digits += repeater.itemAt(i).input.text
        code = digits
    }

    spacing: 8

    TextInput {
        id: pasted
        visible: false
    }
    Repeater {
        id: repeater
        model: boxes.count

        Rectangle {
            id: box

            required property int index
            readonly property alias input: input

            width: Math.min(48, (boxes.width - (boxes.count - 1) * boxes.spacing) / boxes.count)
            height: 56
            radius: 12
            color: Theme.inputFillColor
            border { width: input.activeFocus ? 1 : 0; color: Theme.primaryColor }

            TextInput {
                id: input
                objectName: "digit" + (box.index + 1)
                anchors.fill: parent
                horizontalAlignment: TextInput.AlignHCenter
                verticalAlignment: TextInput.AlignVCenter
                activeFocusOnTab: true
                maximumLength: 1
                validator: RegularExpressionValidator { regularExpression: /[0-9]/ }
                inputMethodHints: Qt.ImhDigitsOnly
                color: Theme.foregroundColor
                selectionColor: Theme.selectionColor
                selectedTextColor: Theme.foregroundColor
                font { pixelSize: 22; weight: 600 }
                cursorDelegate: Caret { target: input }
                onTextEdited: {
                    boxes.read()
                    if (text.length === 1 && box.index < boxes.count - 1)
                        repeater.itemAt(box.index + 1).input.forceActiveFocus()
                    if (boxes.code.length === boxes.count)
                        boxes.completed()
                }
                Keys.onPressed: event => {
                    if (event.matches(StandardKey.Paste)) {
                        boxes.paste()
                        event.accepted = true
                        return
                    }
                    if (text !== "" && /^[0-9]$/.test(event.text) && !(event.modifiers & Qt.ControlModifier)) {
                        event.accepted = true
                        if (!event.isAutoRepeat)
                            boxes.replace(box.index, event.text)
                        return
                    }
                    event.accepted = event.key === Qt.Key_Backspace && text === "" && box.index > 0
                    if (!event.accepted || event.isAutoRepeat)
                        return
                    const previous = repeater.itemAt(box.index - 1).input
                    previous.clear()
                    previous.forceActiveFocus()
                    boxes.read()
                }
            }
        }
    }
}
