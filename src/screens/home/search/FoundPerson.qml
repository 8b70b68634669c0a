import QtQuick
import Kolta.Ui
import Kolta.Screens

FoundItem {
    id: row

    property real zidSize: 12

    Row {
        width: parent.width
        spacing: 8

        RichText {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, parent.width - (number.visible ? number.width + 8 : 0))
            text: row.found.title
            color: Theme.foregroundColor
            font { pixelSize: 15; weight: 500 }
            maximumLineCount: 1
        }
        ZidLabel {
            id: number
            anchors.verticalCenter: parent.verticalCenter
            visible: row.found.zid !== ""
            size: row.zidSize
            zid: row.found.zid
        }
    }
}
