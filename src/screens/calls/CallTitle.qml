import QtQuick
import Kolta.Ui
import Kolta.Screens

// The other party's name, and below it what the call is doing.
Column {
    id: title

    property alias name: nameLabel.text
    property string subtitle
    property string icon
    property bool tabular: false

    objectName: "callTitle"
    spacing: 8

    Label {
        id: nameLabel
        width: parent.width
        color: "white"
        font { pixelSize: 30; weight: 700 }
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        maximumLineCount: 2
    }
    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 8

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: name !== ""
            name: title.icon
            size: 17
            color: Theme.callTextDimColor
        }
        Label {
            visible: !title.tabular
            text: title.subtitle
            color: Theme.callTextDimColor
            font.pixelSize: 17
        }
        CallFigures {
            visible: title.tabular
            text: title.tabular ? title.subtitle : ""
            color: Theme.callTextDimColor
            font.pixelSize: 17
        }
    }
}
