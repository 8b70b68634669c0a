import QtQuick
import Kolta.Ui

// Above the composer's text: two lines about what it refers to, and a way to do without.
Item {
    id: strip

    property alias picture: pictures.data   // before the lines
    property alias title: title.text
    property alias detail: lines.data       // below the title
    property alias closeButton: close
    signal closed()

    implicitHeight: 44

    Rectangle {
        id: bar
        anchors { left: parent.left; leftMargin: 14; top: parent.top; topMargin: 8 }
        width: 3
        height: 34
        radius: 2
        color: Theme.accentColor
    }
    Row {
        id: pictures
        anchors { left: bar.right; leftMargin: 9; verticalCenter: bar.verticalCenter }
    }
    Column {
        id: lines
        anchors {
            left: pictures.right
            leftMargin: pictures.width > 0 ? 8 : 0
            right: close.left
            verticalCenter: bar.verticalCenter
        }
        spacing: 1
        Label {
            id: title
            objectName: "bannerTitle"
            width: parent.width
            color: Theme.accentTextColor
            font { pixelSize: 13; weight: 600 }
        }
    }
    IconButton {
        id: close
        anchors { right: parent.right; rightMargin: 6; verticalCenter: bar.verticalCenter }
        width: 36
        height: 36
        icon: "close"
        iconSize: 20
        color: Theme.textSecondaryColor
        label: Texts.cancel
        pressMeaning: title.text            // what an edited text has hidden comes up, with the same cross
        onClicked: strip.closed()
    }
}
