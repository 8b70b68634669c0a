import QtQuick
import Kolta.Screens
import Kolta.Ui

// A conversation of plain texts.
Item {
    id: page

    property ConversationList list: null
    property var textOf

    objectName: "page"
    anchors.fill: parent

    Loader {
        anchors.fill: parent
        active: page.list !== null
        sourceComponent: Item {
            ConversationArea {
                anchors.fill: parent
                list: page.list
                topInset: 70
                delegate: Item {
                    id: row
                    required property var recordId
                    required property var message

                    height: text.height + 20

                    HoneycombLoader { anchors.centerIn: parent; visible: text.text === "" }
                    Rectangle {
                        visible: text.text !== ""
                        width: text.width + 20
                        height: text.height + 16
                        radius: 12
                        color: Theme.bubbleReceivedColor
                    }
                    Text {
                        id: text
                        x: 10; y: 8
                        width: Math.min(implicitWidth, row.width - 80)
                        text: page.textOf.text(row.message)
                        color: Theme.foregroundColor
                        wrapMode: Text.Wrap
                    }
                }
            }
            Rectangle { anchors.bottom: parent.bottom; width: parent.width; height: 64; color: Theme.cardColor }
            DayBadge { anchors.horizontalCenter: parent.horizontalCenter; y: 68; list: page.list }
            ScrollDownButton { anchors { right: parent.right; bottom: parent.bottom; rightMargin: 14; bottomMargin: 76 } list: page.list }
        }
    }
}
