import QtQuick
import Kolta.Ui

// A public number, if wanted after a word such as "ZID ".
Item {
    id: label

    property alias zid: number.zid
    property alias size: number.size
    property alias prefix: word.text
    readonly property alias rankColor: number.rankColor         // for a ProfileZidBadge beside it

    implicitWidth: word.width + number.width
    implicitHeight: number.height

    Label {
        id: word
        y: number.ascent - baselineOffset
        width: text === "" ? 0 : implicitWidth
        color: Qt.alpha(Theme.textSecondaryColor, 0.4)
        font { pixelSize: label.size - 1; weight: 400 }
    }
    ZidText {
        id: number
        x: word.width
        width: implicitWidth
        height: implicitHeight
        regularColor: Theme.textSecondaryColor
    }
}
