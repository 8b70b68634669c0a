import QtQuick
import Kolta.Ui
import Kolta.Screens

// What was shared in a chat, under its title: the newest pictures, and the ways to all of them, to the sounds and to
// the files. It loads by itself, and takes no place while there is nothing.
//
//   SharedSection { width: parent.width; chatId: group.id; onMessageWanted: messageId => … }
Column {
    id: section

    property alias chatId: shared.chatId
    property int closingTime: 400           // of the pages, when they are pushed away
    signal messageWanted(var messageId)     // in its chat; what this has opened is closed again

    function show(page, more) {
        Navigator.push(page, Object.assign({ source: shared, closingTime: closingTime }, more))
    }

    objectName: "sharedSection"
    visible: shared.mediaCount + shared.audioCount + shared.fileCount > 0
    spacing: 8

    SharedInChat {
        id: shared
        onMessageWanted: messageId => section.messageWanted(messageId)
    }
    ProfileSectionTitle {
        text: Texts.sharedSection
    }
    ProfileCard {
        width: parent.width

        Column {
            width: parent.width
            visible: shared.mediaCount > 0

            Item {
                width: parent.width
                height: preview.height + 12

                SharedMediaPreviewGrid {
                    id: preview
                    anchors { left: parent.left; right: parent.right; top: parent.top; margins: 10 }
                    items: shared.preview
                    onOpened: attachmentId => shared.open(attachmentId)
                    onHeld: attachmentId => section.show("SharedMediaPage", { initialSelection: attachmentId })
                }
            }
            ProfileNavRow {
                objectName: "sharedMediaRow"
                icon: "image"
                title: Texts.media
                count: shared.mediaCount
                onClicked: section.show("SharedMediaPage")
            }
        }
        ProfileNavRow {
            objectName: "sharedAudioRow"
            visible: shared.audioCount > 0
            icon: "mic_none"
            title: Texts.sharedSounds
            count: shared.audioCount
            onClicked: section.show("SharedAudioList")
        }
        ProfileNavRow {
            objectName: "sharedFilesRow"
            visible: shared.fileCount > 0
            icon: "insert_drive_file"
            title: Texts.files
            count: shared.fileCount
            onClicked: section.show("SharedFilesList")
        }
    }
}
