import QtQuick
import Kolta.Ui
import Kolta.Screens

// What both screens of a call stand on: dark in both themes, with the window's own buttons on top.
FocusScope {
    id: frame

    readonly property real safeTop: titleBar.height
    default property alias content: body.data

    focus: true

    Rectangle {
        anchors.fill: parent
        color: Theme.nightColor
    }
    Item {
        id: body
        anchors.fill: parent
        visible: CurrentCall.isThere
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: !CurrentCall.isThere
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
        iconColor: "white"
    }
}
