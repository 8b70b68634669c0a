import QtQuick
import Kolta.Screens

// The time in a row of its own.
ContentItem {
    id: line

    implicitWidth: time.implicitWidth
    implicitHeight: time.implicitHeight

    MessageTime {
        id: time
        x: row.look.isMine || !row.look.layout.isJumbo ? line.width - width : 0
        row: line.row
    }
}
