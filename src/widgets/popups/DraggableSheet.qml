import QtQuick
import Kolta.Ui

// A sheet that the user pulls higher or lower by its head. Pulled down to its lowest height, it closes.
Popup {
    id: sheet

    property real share: 0.6                // of the window's height
    property real lowest: 0.3
    property real highest: 0.95
    property var rests: []                  // where it comes to rest when it is let go; none: anywhere
    property color color: Theme.sheetBackgroundColor
    property real radius: 20
    property alias head: headRow.data       // below the grip; this pulls, too
    default property alias content: body.data

    function growTo(share) {
        settling.to = share
        settling.duration = Motion.ms(270)
        settling.easing.type = Easing.OutQuint
        settling.restart()
    }
    function letGo(speed) {                 // upwards, in heights of the window a second
        if (share <= lowest || speed < -2 && share < rests[0]) {
            close()
            return
        }
        const wanted = share + speed * 0.15
        const places = [lowest].concat(rests)
        const nearest = places.reduce((one, other) => Math.abs(other - wanted) < Math.abs(one - wanted) ? other : one)
        if (rests.length === 0)
            return
        if (nearest === lowest)
            close()
        else
            growTo(nearest)
    }

    style: Motion.sheetStyle
    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)

    NumberAnimation {
        id: settling
        target: sheet
        property: "share"
    }
    RoundedBox {
        anchors.horizontalCenter: parent.horizontalCenter
        y: sheet.height * (1 - sheet.share * sheet.shown)
        width: Math.min(560, sheet.width)
        height: sheet.height * sheet.share
        radius: sheet.radius
        bottomLeftRadius: 0
        bottomRightRadius: 0
        color: sheet.color

        PointerShield {
            anchors.fill: parent
        }
        Item {
            id: grip
            width: parent.width
            height: headRow.y + headRow.height

            Item {
                id: headRow
                y: 20
                width: parent.width
                height: childrenRect.height
            }
            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 8
                width: 36
                height: 4
                radius: 2
                color: Theme.dividerColor
            }
            FlingHandler {
                property real before

                xAxis.enabled: false
                enabled: sheet.isOpen
                onActiveChanged: {
                    settling.stop()
                    if (active)
                        before = sheet.share
                    else
                        sheet.letGo(-speed.y / sheet.height)
                }
                onActiveTranslationChanged: {
                    if (!active)
                        return
                    sheet.share = Math.max(sheet.lowest, Math.min(before - activeTranslation.y / sheet.height, sheet.highest))
                }
            }
        }
        Item {
            id: body
            anchors { left: parent.left; right: parent.right; top: grip.bottom; bottom: parent.bottom }
            clip: true
        }
    }
}
