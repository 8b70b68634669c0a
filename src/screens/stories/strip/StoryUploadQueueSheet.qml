import QtQuick
import Kolta.Ui
import Kolta.Screens

// The own stories on their way, and what has become of them.
DraggableSheet {
    id: sheet

    objectName: "storyUploads"
    color: Theme.scaffoldBackgroundColor
    head: Item {
        width: parent.width
        height: 48

        Label {
            anchors { left: parent.left; leftMargin: 16; right: closing.left; verticalCenter: parent.verticalCenter }
            text: Texts.storyUploads
            font { pixelSize: 17; weight: 600 }
        }
        IconButton {
            id: closing
            objectName: "closeStoryUploads"
            anchors { right: parent.right; rightMargin: 8; verticalCenter: parent.verticalCenter }
            icon: "close"
            label: Texts.closeStoryMaking
            color: Theme.textSecondaryColor
            onClicked: sheet.close()
        }
    }

    StoryUploadQueue {
        id: queue
    }
    Divider {
        width: parent.width
    }
    RowList {
        id: list
        objectName: "storyUploadRows"
        anchors { fill: parent; topMargin: 1 }
        model: queue.rows
        delegate: StoryUploadTaskRow {
            width: list.width
            onRetried: {
                closing.forceActiveFocus()          // the button goes
                queue.retry(record.taskId)
            }
            onRemoved: {
                closing.forceActiveFocus()
                queue.cancel(record.taskId)
            }
            onActiveFocusChanged: if (activeFocus) list.positionViewAtIndex(index, ListView.Contain)
        }
    }
    Label {
        objectName: "noStoryUploads"
        anchors.centerIn: parent
        visible: list.count === 0
        text: Texts.noStoryUploads
        color: Theme.textSecondaryColor
        font.pixelSize: 15
    }
}
