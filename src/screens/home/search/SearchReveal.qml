import QtQuick
import Kolta.Ui

// Lets a row come in: it rises and becomes clear, unless it has done so before.
Item {
    id: reveal

    property bool appears: false
    default property alias content: holder.data

    implicitHeight: holder.childrenRect.height
    onAppearsChanged: if (appears) arriving.start()

    Item {
        id: holder

        property real arrival: 1

        width: parent.width
        height: parent.height
        y: 8 * (1 - arrival)
        opacity: arrival
    }
    NumberAnimation {
        id: arriving
        target: holder
        property: "arrival"
        from: 0
        to: 1
        duration: Motion.ms(220)
        easing.type: Easing.OutQuint
    }
}
