import QtQuick
import Kolta.Ui

// A page for the navigator.
FocusScope {
    id: page

    property bool isCovered: false              // another page lies over it
    property bool closesOnEscape: false
    property alias color: background.color
    default property alias content: body.data

    focus: true
    Keys.onEscapePressed: event => {
        event.accepted = closesOnEscape
        if (closesOnEscape)
            Navigator.pop()
    }

    Rectangle {
        id: background
        anchors.fill: parent
        color: Theme.scaffoldBackgroundColor
    }
    Item {
        id: body
        anchors.fill: parent
    }
}
