import QtQuick
import Kolta.Ui

// What is wrong with a message.
Sheet {
    id: sheet

    signal chosen(string reason)

    radius: 16
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    Label {
        width: parent.width
        leftPadding: 16
        bottomPadding: 8
        text: Texts.reportReason
        font { pixelSize: 16; weight: 600 }
    }
    Repeater {
        model: [
            { reason: "spam", label: Texts.reportSpam },
            { reason: "abuse", label: Texts.reportAbuse },
            { reason: "inappropriate", label: Texts.reportInappropriate },
            { reason: "other", label: Texts.reportOther }
        ]

        SheetChoice {
            objectName: modelData.reason + "Reason"
            text: modelData.label
            onClicked: sheet.chosen(modelData.reason)
        }
    }
}
