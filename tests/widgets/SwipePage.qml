import QtQuick
import Kolta.Ui

SwipeToPop {
    objectName: "swipe"
    onPopped: Navigator.pop()

    Page {
        objectName: "page"
        anchors.fill: parent
        color: "steelblue"
    }
}
