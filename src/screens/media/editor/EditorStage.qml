import QtQuick
import Kolta.Ui
import Kolta.Screens

// The photo, and the tool that works on it. What the tool leaves alone moves the photo, and so do the other buttons of
// the mouse; the wheel brings it closer.
FocusScope {
    id: stage

    required property PhotoEditing editing
    property PhotoTool tool
    property alias margin: view.margin
    property alias cursorShape: pointer.cursorShape
    readonly property alias view: view
    readonly property alias isPointedAt: pointer.containsMouse
    readonly property bool isByKeyboard: view.activeFocus && KeyboardFocus.isShown
    signal doubleClicked()

    function handleKey(event) {
        const isKnown = tool !== null && tool.pressKey(event.key, event.modifiers)
        const middle = Qt.point(width / 2, height / 2)
        event.accepted = true
        if (isKnown)
            return
        if (event.key === Qt.Key_Plus || event.key === Qt.Key_Equal)
            view.zoomBy(1.2, middle)
        else if (event.key === Qt.Key_Minus)
            view.zoomBy(1 / 1.2, middle)
        else if (event.key === Qt.Key_0)
            view.showAll()
        else
            event.accepted = false
    }

    PhotoView {
        id: view
        objectName: "photoView"
        anchors.fill: parent
        focus: true
        activeFocusOnTab: true
        editing: stage.editing
        Keys.onPressed: event => stage.handleKey(event)
    }
    MouseArea {
        id: pointer

        property bool movesPhoto: false
        property point last

        anchors.fill: parent
        hoverEnabled: true
        preventStealing: true
        acceptedButtons: Qt.LeftButton | Qt.MiddleButton | Qt.RightButton
        onPressed: mouse => {
            const place = Qt.point(mouse.x, mouse.y)
            view.forceActiveFocus(Qt.MouseFocusReason)
            movesPhoto = mouse.button !== Qt.LeftButton || stage.tool === null || !stage.tool.press(place)
            last = place
        }
        onPositionChanged: mouse => {
            const place = Qt.point(mouse.x, mouse.y)
            if (pressed && movesPhoto)
                view.moveBy(Qt.point(place.x - last.x, place.y - last.y))
            else if (pressed)
                stage.tool.move(place)
            else if (stage.tool !== null)
                stage.tool.hover(place)
            last = place
        }
        onReleased: if (!movesPhoto) stage.tool.release()
        onCanceled: if (!movesPhoto) stage.tool.release()
        onDoubleClicked: stage.doubleClicked()
    }
    ZoomGestures {
        onZoomed: (factor, place) => view.zoomBy(factor, place)
    }
    Rectangle {
        anchors { fill: parent; margins: 2 }
        visible: stage.isByKeyboard
        color: "transparent"
        border { width: 2; color: Qt.alpha(EditorTheme.primary, 0.6) }
    }
}
