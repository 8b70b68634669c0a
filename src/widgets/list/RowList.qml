import QtQuick
import Kolta.Ui

// An ordinary list of rows that come, go and travel as its model says.
ListView {
    id: list

    property alias emptyText: nothing.text

    clip: true
    boundsBehavior: Flickable.StopAtBounds
    Accessible.role: Accessible.List
    move: Transition { RowTravel {} }
    displaced: Transition { RowTravel {} }

    component RowTravel: NumberAnimation {
        property: "y"
        duration: Motion.ms(200)
        easing.type: Easing.OutCubic
    }
    ScrollBar {
        target: list
    }
    Label {
        id: nothing
        parent: list
        anchors.centerIn: parent
        width: parent.width - 64
        visible: list.count === 0
        color: Theme.textSecondaryColor
        font.pixelSize: 14
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
}
