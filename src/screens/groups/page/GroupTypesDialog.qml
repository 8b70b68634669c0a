import QtQuick
import Kolta.Ui

// Says how open and private groups differ.
Dialog {
    id: dialog

    objectName: "groupTypesDialog"
    title: Texts.groupType
    onAccepted: close()

    component Kind: Column {
        property alias icon: sign.name
        property alias iconColor: sign.color
        property alias name: heading.text
        property alias meaning: words.text

        width: parent.width
        spacing: 6

        Row {
            spacing: 8

            Icon {
                id: sign
                size: 20
            }
            Label {
                id: heading
                anchors.verticalCenter: sign.verticalCenter
                font { pixelSize: 15; weight: 600 }
            }
        }
        Label {
            id: words
            width: parent.width
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            wrapMode: Text.Wrap
        }
    }
    Kind {
        bottomPadding: 4
        icon: "lock_open"
        iconColor: Theme.accentColor
        name: Texts.groupOpenTitle
        meaning: Texts.groupOpenMeaning
    }
    Kind {
        icon: "lock_outline"
        iconColor: Theme.textSecondaryColor
        name: Texts.groupPrivateTitle
        meaning: Texts.groupPrivateMeaning
    }
    actions: TextButton {
        objectName: "groupTypesUnderstood"
        text: Texts.groupTypeUnderstood
        textColor: Theme.accentTextColor
        onClicked: dialog.close()
    }
}
