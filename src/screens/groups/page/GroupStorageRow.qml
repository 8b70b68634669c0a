import QtQuick
import Kolta.Ui
import Kolta.Screens

// How much of a group's storage is taken.
Item {
    id: row

    property groupStorage storage

    objectName: "groupStorage"
    implicitHeight: lines.height + 24
    Accessible.role: Accessible.ProgressBar
    Accessible.name: verdict.text
    Accessible.description: storage.text

    Icon {
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        name: row.storage.isFull ? "warning_amber" : "cloud_queue"
        size: 22
        color: row.storage.isFull ? Theme.dangerRowColor : Theme.textSecondaryColor
    }
    Column {
        id: lines
        anchors { left: parent.left; leftMargin: 52; right: parent.right; rightMargin: 16; verticalCenter: parent.verticalCenter }
        spacing: 6

        Label {
            objectName: "groupStorageText"
            width: parent.width
            rightPadding: verdict.width + 8
            text: row.storage.text
            font.pixelSize: 16

            Label {
                id: verdict
                anchors { right: parent.right; baseline: parent.baseline }
                text: row.storage.isFull ? Texts.groupStorageFull : Texts.groupStorage
                color: row.storage.isFull ? Theme.dangerRowColor : Theme.textSecondaryColor
                font.pixelSize: 12
            }
        }
        Rectangle {
            width: parent.width
            height: 4
            radius: 2
            color: Qt.alpha(Theme.textSecondaryColor, 0.15)

            Rectangle {
                width: parent.width * row.storage.fraction
                height: 4
                radius: 2
                color: row.storage.isFull ? Theme.dangerRowColor : row.storage.isNearlyFull ? Theme.warningColor : Theme.accentColor
            }
        }
        Label {
            objectName: "groupStorageBlocks"
            width: parent.width
            visible: row.storage.isFull
            text: Texts.groupStorageBlocks
            color: Qt.alpha(Theme.dangerRowColor, 0.8)
            font.pixelSize: 11
            wrapMode: Text.Wrap
        }
    }
}
