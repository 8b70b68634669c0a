import QtQuick
import Kolta.Ui
import Kolta.Screens

// Who has read a message and when, and who hasn't.
Popup {
    id: sheet

    required property MessageReaders readers

    style: Motion.sheetStyle
    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
    Keys.onUpPressed: list.scroll(-48)
    Keys.onDownPressed: list.scroll(48)

    RoundedBox {
        id: panel
        objectName: "readersSheet"
        anchors.horizontalCenter: parent.horizontalCenter
        y: sheet.height - height * sheet.shown + pull.distance
        width: Math.min(560, sheet.width)
        height: Math.min(head.height + list.contentHeight + 24, 0.6 * sheet.height)
        radius: 16
        bottomLeftRadius: 0
        bottomRightRadius: 0
        color: Theme.surfaceColor

        PointerShield {
            anchors.fill: parent
        }
        Item {
            id: head
            width: parent.width
            height: title.y + title.height + 13

            SheetPull {
                id: pull
                sheet: sheet
                panel: panel
            }
            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 8
                width: 36
                height: 4
                radius: 2
                color: Qt.alpha(Theme.textSecondaryColor, 0.3)
            }
            Icon {
                x: 16
                anchors.verticalCenter: title.verticalCenter
                name: "visibility"
                size: 18
                color: Theme.accentColor
            }
            Label {
                id: title
                x: 42
                y: 24
                width: parent.width - x - 16
                text: sheet.readers.title
                font { pixelSize: 16; weight: 600 }
            }
            Rectangle {
                y: parent.height - 1
                width: parent.width
                height: 1
                color: Qt.alpha(Theme.dividerColor, 0.3)
            }
        }
        ListView {
            id: list

            function scroll(distance) {
                const top = originY - topMargin
                contentY = Math.max(top, Math.min(contentY + distance, top + contentHeight + topMargin + bottomMargin - height))
            }

            anchors { top: head.bottom; bottom: parent.bottom; bottomMargin: 8 }
            width: parent.width
            topMargin: 8
            bottomMargin: 8
            clip: true
            interactive: contentHeight + 16 > height
            boundsBehavior: Flickable.StopAtBounds
            model: sheet.readers.all
            delegate: Item {
                id: row

                readonly property color color: modelData.hasRead ? Theme.accentTextColor : Theme.textSecondaryColor

                width: list.width
                height: 48

                AvatarCircle {
                    x: 16
                    y: 6
                    size: 36
                    radius: 18
                    url: modelData.avatarUrl
                    name: modelData.name
                    letterSize: 14
                }
                Column {
                    x: 64
                    width: tick.x - x - 8
                    anchors.verticalCenter: parent.verticalCenter

                    RichText {
                        width: parent.width
                        text: modelData.name
                        color: Theme.foregroundColor
                        font { pixelSize: 14; weight: 500 }
                        maximumLineCount: 1
                    }
                    Label {
                        width: parent.width
                        text: modelData.text
                        color: row.color
                        font.pixelSize: 12
                    }
                }
                Icon {
                    id: tick
                    x: row.width - width - 16
                    anchors.verticalCenter: parent.verticalCenter
                    name: modelData.hasRead ? "done_all" : "done"
                    size: 16
                    color: row.color
                }
            }
        }
    }
}
