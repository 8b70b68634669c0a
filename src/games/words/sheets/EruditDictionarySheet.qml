import QtQuick
import Kolta.Ui

// Tells whether a word counts, and offers to propose one that doesn't.
GameSheet {
    id: sheet

    color: Theme.surfaceColor
    onOpened: field.forceActiveFocus()

    Column {
        x: 20
        width: parent.width - 40
        topPadding: 20
        spacing: 12

        EruditLookup {
            id: lookup
            input: field.text
            onProposed: sheet.close()
        }
        RichText {
            text: Texts.eruditDictionaryTitle
            font { pixelSize: 18; weight: 600 }
        }
        TextField {
            id: field
            objectName: "eruditLookupField"
            width: parent.width
            height: 48
            hint: Texts.eruditTypeWord
            hintSize: 16
            maximumLength: 40
            inputMethodHints: Qt.ImhUppercaseOnly
            Component.onCompleted: font.capitalization = Font.AllUppercase

            Icon {
                width: 36
                visible: lookup.isKnown || lookup.isMissing
                name: lookup.isKnown ? "check_circle" : "cancel"
                color: lookup.isKnown ? EruditColors.good : EruditColors.bad
            }
        }
        Item {                              // as high with every verdict: the field stays where it is while one types
            width: parent.width
            height: 62

            EruditLine {
                objectName: "eruditLookupLine"
                width: parent.width
                text: lookup.line
                color: lookup.isKnown ? EruditColors.greenSign : lookup.isMissing ? EruditColors.badText : Theme.textSecondaryColor
                smallestSize: 9
            }
            TextButton {
                objectName: "eruditProposeButton"
                anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
                visible: lookup.isMissing
                isBusy: lookup.isProposing
                text: Texts.eruditPropose
                textColor: Theme.accentTextColor
                onClicked: lookup.propose()
            }
        }
    }
}
