import QtQuick
import Kolta.Ui

// What is said on the board of the laid tiles: frames around unknown words, cells that would do better, and a badge with
// the verdict. It starts at the first cell's corner.
Item {
    id: overlay

    property real cell: 0
    required property var marks
    required property var badge

    Repeater {
        model: overlay.marks

        RoundedBox {
            required property var modelData
            readonly property color tint: modelData.isWord ? EruditColors.bad : modelData.isSpare ? EruditColors.spare : EruditColors.good

            x: modelData.cells.x * overlay.cell
            y: modelData.cells.y * overlay.cell
            width: modelData.cells.width * overlay.cell
            height: modelData.cells.height * overlay.cell
            radius: 6
            borderWidth: 2.5
            borderColor: tint
            color: Qt.alpha(tint, modelData.isWord ? 0 : 0.28)
        }
    }
    RoundedBox {
        objectName: "eruditBadge"
        x: (overlay.badge.column - 0.3) * overlay.cell
        y: (overlay.badge.row - 0.3) * overlay.cell
        width: 0.52 * overlay.cell
        height: width
        visible: overlay.badge.isShown
        radius: width / 2
        color: overlay.badge.isBad ? EruditColors.bad : EruditColors.good
        borderWidth: 2
        borderColor: "white"
        shadowColor: Qt.alpha("black", 0.3)
        shadowOffset: 1
        shadowBlur: 4

        Behavior on color { ColorAnimation { duration: Motion.ms(150) } }

        Icon {
            anchors { centerIn: parent; alignWhenCentered: false }
            name: overlay.badge.isBad ? "priority_high" : "check"
            size: Math.max(1, Math.round(0.34 * overlay.cell))
            color: "white"
            renderType: Text.QtRendering
        }
    }
}
