import QtQuick
import Kolta.Ui
import Kolta.Screens

// A film over the whole window.
Popup {
    id: viewer

    property mediaTile film
    property ConversationMessages messages
    property Item seen: null                // its picture where it was opened
    property bool hasControls: true
    // Its message can be forwarded and deleted: not in a group that the user was removed from.
    readonly property bool canAct: messages !== null && messages.commands.canDelete(film.messageId)
    readonly property bool isPlaying: watched.isPlaying
    readonly property bool canControl: hasControls && !drag.isDragging && !goingBack.running
    readonly property Item focused: Window.activeFocusItem
    readonly property bool isSteered: KeyboardFocus.isShown && activeFocus && focused !== viewer     // by the keyboard, like a pointer over them
    property var afterwards

    function leave(then) {
        afterwards = then
        close()
    }
    function rest() {                       // the controls go when nobody needs them
        hasControls = true
        hiding.restart()
    }

    objectName: "filmViewer"
    style: ({ curve: Motion.viewerStyle.curve, duration: Motion.ms(90), reverseCurve: Motion.viewerStyle.curve, reverseDuration: Motion.ms(120) })
    closesOnPressOutside: false
    fillsWindow: true
    Keys.onPressed: event => {
        const wanted = [Qt.Key_Space, Qt.Key_Left, Qt.Key_Right].includes(event.key)
        event.accepted = wanted
        if (!wanted || event.isAutoRepeat)
            return
        if (event.key === Qt.Key_Space)
            watched.toggle()
        else
            watched.skip(event.key === Qt.Key_Left ? -10000 : 10000)
    }
    onOpened: {
        if (messages)
            messages.viewedUrl = film.address
        watched.watch(film)
    }
    onClosed: if (messages) messages.viewedUrl = ""
    onIsPlayingChanged: rest()
    onIsSteeredChanged: rest()
    onGone: if (afterwards) afterwards()
    onMessagesChanged: if (messages === null) Qt.callLater(viewer.close)        // the chat was deleted elsewhere

    Connections {
        target: viewer.messages
        function onChanged() { if (viewer.messages.isGone(viewer.film.messageId)) viewer.close() }
        function onViewedUrlChanged() { if (viewer.messages.viewedUrl === "") viewer.close() }      // the chat was locked
    }
    WatchedFilm {
        id: watched
    }
    Timer {
        id: hiding
        interval: 3000
        onTriggered: {
            if (band.hovered || viewer.isSteered || !watched.isPlaying)
                return
            if (viewer.activeFocus && viewer.focused !== viewer)
                viewer.focused.focus = false            // the space bar would press what nobody sees
            viewer.hasControls = false
        }
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: viewer.shown * 0.92 * drag.backgroundOpacity
    }
    ZoomedFilm {
        id: screen
        anchors { fill: parent; margins: 48 }
        opacity: viewer.shown
        scale: drag.scale
        transform: Translate { y: drag.offset }
        film: watched
        still: viewer.film
        seen: viewer.seen
    }
    Item {
        anchors.fill: parent

        // It has the last word on a press, as it is named first, and lets that through to what is enlarged or turned.
        PointHandler {
            acceptedButtons: Qt.LeftButton
            onActiveChanged: {
                if (active && !screen.isZoomed) {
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
        onFinished: viewer.rest()
    }
    FilmState {
        anchors.centerIn: parent
        film: watched
        visible: !watched.isReady
        opacity: viewer.shown
    }
    StreamRing {
        anchors { right: parent.right; rightMargin: 16; top: parent.top; topMargin: 84 }
        key: watched.streamKey
        size: 26
    }
    ViewerTop {
        anchors { left: parent.left; right: parent.right; top: parent.top }
        opacity: viewer.shown
        visible: viewer.canControl
        size: viewer.film.sizeText
        onClosed: viewer.close()
    }
    Item {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: 120

        HoverHandler {
            id: band
            onHoveredChanged: viewer.rest()
        }
        FilmControls {
            anchors.fill: parent
            opacity: viewer.shown
            visible: viewer.canControl && watched.isReady
            film: watched
            isSaving: actions.isSaving
            onSaved: actions.save(viewer.film)
            canForward: viewer.canAct
            canDelete: viewer.canAct
            onForwarded: {
                const messages = viewer.messages, id = viewer.film.messageId
                viewer.leave(() => messages.forwardTo(id))
            }
            onDeleted: {
                const messages = viewer.messages, id = viewer.film.messageId
                viewer.leave(() => messages.commands.askToDelete(id))
            }
        }
    }
    PictureActions {
        id: actions
        title: Texts.save
        savedText: Texts.savedToFiles
        onTold: (text, isError) => toast.show(text, isError)
    }
    ViewerToast {
        id: toast
        moves: false
        anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: 60 }
    }
}
