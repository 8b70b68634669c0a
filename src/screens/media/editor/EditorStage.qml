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
        const steps = {
            [Qt.Key_Left]: Qt.point(40, 0), [Qt.Key_Right]: Qt.point(-40, 0),
            [Qt.Key_Up]: Qt.point(0, 40), [Qt.Key_Down]: Qt.point(0, -40)
        }
        event.accepted = true
        if (isKnown)
            return
        if (event.key === Qt.Key_Plus || event.key === Qt.Key_Equal)
            view.zoomBy(1.2, middle)
        else if (event.key === Qt.Key_Minus)
            view.zoomBy(1 / 1.2, middle)
        else if (event.key === Qt.Key_0)
            view.showAll()
        else if (event.key in steps)
            view.moveBy(steps[event.key])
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

        property int held: Qt.NoButton          // the one that was pressed first; others mean nothing until it is let go
        property bool movesPhoto: false
        property point last

        function letGo() {
            if (held !== Qt.NoButton && !movesPhoto)
                stage.tool?.release()
            held = Qt.NoButton
        }

        anchors.fill: parent
        hoverEnabled: true
        preventStealing: true
        acceptedButtons: Qt.LeftButton | Qt.MiddleButton | Qt.RightButton
        onPressed: mouse => {
            if (held !== Qt.NoButton)
                return
            held = mouse.button
            const place = Qt.point(mouse.x, mouse.y)
            view.forceActiveFocus(Qt.MouseFocusReason)
            movesPhoto = mouse.button !== Qt.LeftButton || stage.tool === null || !stage.tool.press(place)
            last = place
        }
        onPositionChanged: mouse => {
            const place = Qt.point(mouse.x, mouse.y)
            if (held === Qt.NoButton)
                stage.tool?.hover(place)
            else if (movesPhoto)
                view.moveBy(Qt.point(place.x - last.x, place.y - last.y))
            else
                stage.tool?.move(place)
            last = place
        }
        onReleased: mouse => { if (mouse.button === held) letGo() }
        onCanceled: letGo()
        onDoubleClicked: mouse => { if (mouse.button === Qt.LeftButton) stage.doubleClicked() }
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
