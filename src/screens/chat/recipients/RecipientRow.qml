import QtQuick
import Kolta.Ui
import Kolta.Screens

// A recipient in the list. The rows form one card.
PersonRow {
    id: row

    property bool isSelf: false
    property bool isGroup: false
    property bool isChosen: false
    property bool isFirst: false
    property bool isLast: false
    readonly property color veil: isPressed ? Theme.selectedColor : isHovered || activeFocus ? Theme.hoverColor : "transparent"

    height: 60
    sidePadding: 12
    activeFocusOnTab: false                 // the list is one stop, with arrows inside
    hasVeil: false
    Accessible.checkable: true
    Accessible.checked: isChosen
    avatar {
        size: 42
        letterSize: 0.4 * 42
        iconSize: 21
        icon: isGroup && avatarUrl === "" ? "group" : ""
        color: Theme.sheetBackgroundColor
    }
    nameFont { pixelSize: 16; weight: 400 }
    onAvatar: NotesSign {
        visible: row.isSelf
        size: 42
    }

    RoundedBox {
        parent: row
        z: -1
        anchors.fill: parent
        topLeftRadius: row.isFirst ? 16 : 0
        topRightRadius: row.isFirst ? 16 : 0
        bottomLeftRadius: row.isLast ? 16 : 0
        bottomRightRadius: row.isLast ? 16 : 0
        color: Qt.tint(Theme.cardColor, row.veil)
    }
    Hairline {
        parent: row
        anchors { left: parent.left; leftMargin: 66; right: parent.right; bottom: parent.bottom }
        visible: !row.isLast
    }
    Item {                                  // 10 after the name, 14 before the edge
        width: 28
        height: 24

        ChosenSign {
            x: 2
            isChosen: row.isChosen
        }
    }
}
