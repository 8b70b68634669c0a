import QtQuick
import Kolta.Ui
import Kolta.Screens

// The files of a chat.
SharedPage {
    id: page

    property alias source: files.source

    objectName: "sharedFilesPage"
    title: Texts.files
    isClosed: files.isClosed

    SharedFileRows {
        id: files
    }
    RowList {
        id: list
        anchors.fill: parent
        focus: true
        model: files.rows
        delegate: SharedRow {
            objectName: "sharedFile" + index
            sideMargin: page.sideMargin
            hasVeil: false
            signRadius: 10
            title: record.fileName
            subtitle: record.fileSize

            Icon {
                anchors.centerIn: parent
                name: record.fileIcon
                size: 22
                color: Theme.textSecondaryColor
            }
        }
    }
    NothingShared {
        visible: list.count === 0
        icon: "folder_open"
        text: Texts.noFilesYet
    }
}
