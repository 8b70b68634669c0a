import QtQuick
import Kolta.Ui
import Kolta.Screens

// All pictures and films of a chat.
SharedPage {
    id: page

    property alias source: media.source
    property var initialSelection           // an attachment's id

    objectName: "sharedMediaPage"
    title: Texts.media
    isClosed: media.isClosed
    Component.onCompleted: if (initialSelection !== undefined) media.toggle(initialSelection)

    SharedMedia {
        id: media
        onMessageWanted: messageId => {
            Navigator.pop()
            source?.messageWanted(messageId)
        }
    }
    SharedMediaGrid {
        id: grid
        anchors.fill: parent
        focus: true
        media: media
        sideMargin: page.sideMargin
        Keys.onEscapePressed: event => {
            event.accepted = isSelecting
            media.clearSelection()
        }
    }
    NothingShared {
        visible: grid.count === 0
        icon: "photo_library"
        text: Texts.noMediaYet
    }
    SharedSelectionBar {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 12 }
        anchors { leftMargin: page.sideMargin + 12; rightMargin: page.sideMargin + 12 }
        visible: grid.isSelecting
        media: media
        Keys.onEscapePressed: media.clearSelection()
        onVisibleChanged: if (!visible && !grid.isSelecting) grid.forceActiveFocus()       // else a page covers it, and has the keyboard
    }
}
