import QtQuick
import Kolta.Ui

// A name that may open the chat behind it.
Text {
    id: name

    property color plainColor
    property int plainWeight: 500
    property bool opens: false
    signal clicked()

    anchors.verticalCenter: parent.verticalCenter
    color: opens ? Theme.secondaryColor : plainColor
    font { pixelSize: 12; weight: opens ? 500 : plainWeight }
    elide: Text.ElideRight
    textFormat: Text.PlainText

    MouseArea {
        anchors.fill: parent
        enabled: name.opens
        cursorShape: name.opens ? Qt.PointingHandCursor : Qt.ArrowCursor
        onClicked: name.clicked()
    }
}
