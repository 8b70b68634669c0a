import QtQuick
import Kolta.Ui

// The first screen with the navigator's pages over it.
Item {
    id: stack

    default property alias first: firstScreen.data
    readonly property bool isFirstInFront: Navigator.topIndex < 0
    readonly property bool isNight: routes.itemAt(Navigator.topIndex)?.isNight === true     // the page in front

    function takeKeyboard() { (routes.itemAt(Navigator.topIndex) ?? firstScreen).forceActiveFocus() }      // where it was last

    onIsFirstInFrontChanged: if (isFirstInFront) firstScreen.forceActiveFocus()

    FocusScope {
        id: firstScreen
        anchors.fill: parent
        focus: true
        visible: Navigator.coveringIndex < 0
    }
    Repeater {
        id: routes
        model: Navigator.pages
        SlowPageRoute {
            width: stack.width
            height: stack.height
        }
    }
}
