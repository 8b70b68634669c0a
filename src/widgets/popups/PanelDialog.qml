import QtQuick
import Kolta.Ui

// A dialog of a fixed size: a head with a title and a cross, and the rest below it.
Popup {
    id: dialog

    property alias icon: sign.name
    property alias iconColor: sign.color
    property alias title: title.text
    property alias radius: panel.radius
    property real maximumWidth: 480
    property real maximumHeight: 520
    property real sideSpace: 20
    property real topSpace: 40
    property alias buttons: buttonRow.data  // beside the cross
    default property alias content: body.data

    dimColor: Qt.alpha("black", 0.5)

    RoundedBox {
        id: panel
        anchors.centerIn: parent
        width: Math.min(dialog.maximumWidth, dialog.width - 2 * dialog.sideSpace)
        height: Math.min(dialog.maximumHeight, dialog.height - 2 * dialog.topSpace)
        opacity: dialog.shown
        scale: 0.94 + 0.06 * dialog.shown
        radius: 20
        color: Theme.surfaceColor
        shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.2)
        shadowOffset: 10
        shadowBlur: 40

        PointerShield { anchors.fill: parent }
        Icon {
            id: sign
            x: 18
            anchors.verticalCenter: closeButton.verticalCenter
            size: 22
            color: Theme.textSecondaryColor
        }
        Label {
            id: title
            x: sign.name === "" ? 20 : 50
            anchors.verticalCenter: closeButton.verticalCenter
            width: buttonRow.x - x - 8
            font { pixelSize: 17; weight: 600 }
        }
        Row {
            id: buttonRow
            anchors { right: closeButton.left; verticalCenter: closeButton.verticalCenter }
        }
        IconButton {
            id: closeButton
            objectName: "closePanelDialog"
            anchors { right: parent.right; rightMargin: 10 }
            y: 10
            width: 36
            height: 36
            icon: "close"
            iconSize: 20
            label: Texts.closeDialog
            color: Theme.textSecondaryColor
            onClicked: dialog.close()
        }
        Item {
            id: body
            anchors { fill: parent; topMargin: 52 }
        }
    }
}
