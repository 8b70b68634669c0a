import QtQuick
import Kolta.Ui
import Kolta.Screens

// Pictures over the whole window, one at a time.
Popup {
    id: viewer

    property var pictures                   // mediaTiles
    property int index: 0
    property size seenSize                  // of the first one, where it was opened
    property bool savesAll: true
    property ConversationMessages messages  // of the chat that it was opened from
    property bool canForward: false
    readonly property bool isGallery: pictures.length > 1
    readonly property mediaTile picture: pictures[index]
    readonly property bool hasControls: !drag.isDragging && !goingBack.running
    readonly property bool hasLabels: width >= 480          // all buttons fit in beside each other
    property var afterwards                 // what is done once it has closed

    function turnTo(page) {
        if (page >= 0 && page < pictures.length)
            pages.currentIndex = page
    }
    function dropDeleted() {
        const isLeft = tile => !messages.isGone(tile.messageId)
        if (!isLeft(picture)) {
            close()
            return
        }
        const left = pictures.filter(isLeft)
        if (left.length === pictures.length)
            return
        pages.isReady = false
        index = pictures.slice(0, index).filter(isLeft).length
        pictures = left
        pages.begin()
    }
    function leave(then) {
        afterwards = then
        close()
    }

    objectName: "pictureViewer"
    style: Motion.viewerStyle
    closesOnPressOutside: false
    fillsWindow: true
    Keys.onPressed: event => {
        if (event.key !== Qt.Key_Left && event.key !== Qt.Key_Right)
            return
        event.accepted = true
        if (!event.isAutoRepeat)
            turnTo(index + (event.key === Qt.Key_Left ? -1 : 1))
    }
    onOpened: if (messages) messages.viewedUrl = picture.address
    onClosed: if (messages) messages.viewedUrl = ""
    onGone: if (afterwards) afterwards()
    onMessagesChanged: if (messages === null) Qt.callLater(viewer.close)        // the chat was deleted elsewhere

    Connections {
        target: viewer.messages
        function onChanged() { viewer.dropDeleted() }
        function onViewedUrlChanged() { if (viewer.messages.viewedUrl === "") viewer.close() }      // the chat was locked
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: viewer.shown * 0.92 * drag.backgroundOpacity
    }
    PicturePages {
        id: pages
        anchors { fill: parent; margins: 48 }
        opacity: viewer.shown
        scale: drag.scale
        transform: Translate { y: drag.offset }
        pictures: viewer.pictures
        start: viewer.index
        seenSize: viewer.seenSize
        onTurned: page => {
            viewer.index = page
            viewer.seenSize = Qt.size(0, 0)
        }
    }
    Item {
        anchors.fill: parent

        // It has the last word on a press, as it is named first, and lets that through to what is enlarged or turned.
        PointHandler {
            acceptedButtons: Qt.LeftButton
            onActiveChanged: {
                if (active && !pages.isZoomed) {
                    goingBack.stop()
                    drag.press(point.position)
                } else {
                    drag.release()
                }
            }
            onPointChanged: if (active) drag.move(point.position)
        }
        ClickHandler {
            onTapped: viewer.close()
        }
    }
    DismissDrag {
        id: drag
        onDismissed: viewer.close()
        onLetGo: goingBack.start()
    }
    NumberAnimation {
        id: goingBack
        target: drag
        property: "offset"
        to: 0
        duration: Motion.ms(250)
        easing: Motion.easeOut
    }
    ViewerTop {
        anchors { left: parent.left; right: parent.right; top: parent.top }
        opacity: viewer.shown
        visible: viewer.hasControls
        place: viewer.isGallery ? viewer.index + 1 + " / " + viewer.pictures.length : ""
        size: viewer.picture.sizeText
        onClosed: viewer.close()
    }
    Item {
        anchors.fill: parent
        opacity: viewer.shown

        // Who clicks on where an arrow was, at the first or last picture, doesn't want to leave.
        PointerShield {
            anchors.fill: previous
            visible: viewer.isGallery
        }
        PointerShield {
            anchors.fill: next
            visible: viewer.isGallery
        }
        ViewerArrow {
            id: previous
            anchors { left: parent.left; leftMargin: 16; verticalCenter: parent.verticalCenter }
            objectName: "previousPicture"
            visible: viewer.hasControls && viewer.index > 0
            icon: "chevron_left"
            Accessible.name: Texts.previousPicture
            onClicked: viewer.turnTo(viewer.index - 1)
        }
        ViewerArrow {
            id: next
            anchors { right: parent.right; rightMargin: 16; verticalCenter: parent.verticalCenter }
            objectName: "nextPicture"
            visible: viewer.hasControls && viewer.index + 1 < viewer.pictures.length
            icon: "chevron_right"
            Accessible.name: Texts.nextPicture
            onClicked: viewer.turnTo(viewer.index + 1)
        }
    }
    ViewerShade {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: 96
        visible: viewer.hasControls
        opacity: viewer.shown

        Row {
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 20 }
            spacing: 10

            ViewerButton {
                objectName: "savePicture"
                icon: "download"
                text: viewer.hasLabels ? Texts.save : ""
                Accessible.name: Texts.save
                isBusy: actions.isSaving
                onClicked: actions.save(viewer.picture)
            }
            ViewerButton {
                objectName: "copyPicture"
                icon: "content_copy"
                text: viewer.hasLabels ? Texts.copy : ""
                Accessible.name: Texts.copy
                isBusy: actions.isCopying
                onClicked: actions.copy(viewer.picture)
            }
            ViewerButton {
                objectName: "saveAllPictures"
                visible: viewer.isGallery && viewer.savesAll
                icon: "save_alt"
                text: "Все " + viewer.pictures.length
                isBusy: actions.isSavingAll
                onClicked: actions.saveAll(viewer.pictures)
            }
            ViewerButton {
                objectName: "forwardPicture"
                visible: viewer.canForward
                icon: "forward"
                text: viewer.hasLabels ? Texts.forward : ""
                Accessible.name: Texts.forward
                onClicked: {
                    const messages = viewer.messages, id = viewer.picture.messageId
                    viewer.leave(() => messages.forwardTo(id))
                }
            }
            ViewerButton {
                objectName: "deletePicture"
                visible: viewer.canForward && viewer.messages !== null && viewer.messages.commands.isMine(viewer.picture.messageId)
                icon: "delete"
                isDanger: true
                Accessible.name: Texts.delete
                onClicked: {
                    const messages = viewer.messages, id = viewer.picture.messageId
                    viewer.leave(() => messages.commands.askToDelete(id))
                }
            }
        }
    }
    PictureActions {
        id: actions
        savedText: Texts.savedToGallery
        onTold: (text, isError) => toast.show(text, isError)
    }
    ViewerToast {
        id: toast
        anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: 60 }
    }
}
