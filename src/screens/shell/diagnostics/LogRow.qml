import QtQuick
import Kolta.Ui

// One event of the diagnostic log.
Pressable {
    id: row

    required property int index
    required property string time
    required property string tag
    required property color tagColor
    required property string message
    required property bool isError

    height: words.height + 4
    activeFocusOnTab: false

    component Cell: Label {
        y: 2
        font { family: "monospace"; pixelSize: 11 }
    }
    Cell {
        id: clock
        x: 12
        text: row.time
        color: Theme.primaryColor
    }
    Cell {
        id: mark
        x: clock.x + clock.width + 8
        width: 48
        text: row.tag
        color: row.tagColor
        font.weight: 700
        fontSizeMode: Text.HorizontalFit
        minimumPixelSize: 8
    }
    Cell {
        id: words
        x: mark.x + mark.width + 8
        width: row.width - x - 12
        text: row.message
        color: row.isError ? Theme.alertColor : Theme.logTextColor
        wrapMode: Text.Wrap
    }
}
