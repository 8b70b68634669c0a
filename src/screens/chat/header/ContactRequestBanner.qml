import QtQuick
import Kolta.Ui
import Kolta.Screens

// Above the place to write: the other side asks to become a contact.
Item {
    id: banner

    property alias record: request.record
    readonly property alias isOpen: request.isOpen
    signal blocked()

    height: visible ? plate.height + 8 : 0

    component Answer: IconButton {
        implicitWidth: 32
        implicitHeight: 32
        iconSize: 18

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: width / 2
            color: Qt.alpha(parent.color, 0.15)
            border { width: 1.5; color: parent.color }
        }
    }
    ContactRequest {
        id: request
        onBlocked: banner.blocked()
    }
    PointerShield { anchors.fill: parent }
    Rectangle {
        id: plate
        objectName: "contactRequest"
        anchors { left: parent.left; right: parent.right; leftMargin: 14; rightMargin: 14 }
        height: Math.max(label.height, 32) + 24
        radius: 16
        color: Theme.cardColor

        Label {
            id: label
            x: 14
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - x - 10 - 112 - 14       // the answers keep their room while one is on its way
            text: Texts.contactRequestFrom.arg(request.name)
            color: Theme.textSecondaryColor
            font.pixelSize: 14
            wrapMode: Text.Wrap
            maximumLineCount: 3
            elide: Text.ElideRight
        }
        Row {
            id: answers
            anchors { right: parent.right; rightMargin: 14; verticalCenter: parent.verticalCenter }
            spacing: 8

            Answer {
                objectName: "acceptContact"
                visible: !request.isBusy
                icon: "check"
                color: Theme.accentColor
                label: Texts.acceptContact
                onClicked: request.accept()
            }
            Answer {
                objectName: "rejectContact"
                visible: !request.isBusy
                icon: "close"
                color: Theme.dangerColor
                label: Texts.rejectContact
                onClicked: request.reject()
            }
            Answer {
                objectName: "blockContact"
                visible: !request.isBusy
                icon: "priority_high"
                color: Theme.dangerColor
                label: Texts.block
                onClicked: question.open()
            }
            Loader {
                active: request.isBusy
                visible: active
                sourceComponent: HoneycombLoader {
                    size: 24
                    colors: [Theme.foregroundColor, Theme.foregroundColor]
                }
            }
        }
    }
    ConfirmDialog {
        id: question
        title: Texts.block
        message: Texts.blockUserQuestion
        confirmText: Texts.block
        isDanger: true
        onAccepted: request.block()
    }
}
