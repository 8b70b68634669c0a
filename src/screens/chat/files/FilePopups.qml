import QtQuick
import Kolta.Ui
import Kolta.Screens

// What is asked before files of messages are opened or copied.
Item {
    id: popups

    required property FileCommands files
    property fileCard file
    property var pictures

    function close() { [format, choice, copying].forEach(question => question.item?.close()) }

    Connections {
        target: popups.files
        function onFormatQuestionWanted(file) {
            popups.file = file
            format.open()
        }
        function onFileChoiceWanted(file) {
            popups.file = file
            choice.open()
        }
        function onPictureChoiceWanted(pictures) {
            popups.pictures = pictures
            copying.open()
        }
    }
    PopupLoader {
        id: format
        sourceComponent: FileFormatDialog {
            format: popups.file.format
            onConfirmed: isRemembered => popups.files.confirm(popups.file, isRemembered)
        }
    }
    PopupLoader {
        id: choice
        sourceComponent: FileDialog {
            file: popups.file
            onOpenChosen: popups.files.openWithSystem(popups.file)
            onKeepChosen: popups.files.keep(popups.file)
        }
    }
    PopupLoader {
        id: copying
        sourceComponent: PictureCopySheet {
            pictures: popups.pictures
            onChosen: pictures => popups.files.copyChosen(pictures)
        }
    }
}
