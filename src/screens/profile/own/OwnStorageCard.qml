import QtQuick
import Kolta.Ui
import Kolta.Screens

// How much of the account's storage is used.
ProfileCard {
    id: card

    required property storageLook storage
    readonly property bool isKnown: storage.use !== ""

    Item {
        width: parent.width
        height: 60

        HoneycombLoader {
            anchors.centerIn: parent
            visible: !card.isKnown
        }
        Item {
            anchors { fill: parent; leftMargin: 16; rightMargin: 16 }
            visible: card.isKnown

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: "cloud_queue"
                size: 22
                color: Theme.textSecondaryColor
            }
            Label {
                id: use
                objectName: "storageUse"
                x: 36
                y: 13
                width: percent.x - x - 8
                text: card.storage.use
                font.pixelSize: 16
            }
            Label {
                id: percent
                anchors { right: parent.right; baseline: use.baseline }
                text: card.storage.percent
                color: card.storage.isTight ? Theme.warningColor : Theme.textSecondaryColor
                font { pixelSize: 12; weight: 600 }
            }
            Rectangle {
                anchors { left: use.left; right: parent.right; top: use.bottom; topMargin: 8 }
                height: 4
                radius: 2
                color: Qt.alpha(Theme.textSecondaryColor, 0.15)

                Rectangle {
                    width: parent.width * card.storage.share
                    height: parent.height
                    radius: parent.radius
                    color: card.storage.isNearlyFull ? Theme.dangerColor : card.storage.isTight ? Theme.warningColor : Theme.accentColor
                }
            }
        }
    }
}
