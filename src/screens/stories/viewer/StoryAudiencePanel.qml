import QtQuick
import Kolta.Ui
import Kolta.Screens

// All who have seen an own story, over the lower part of the viewer.
Item {
    id: sheet

    required property StoryAudience audience
    readonly property bool isOpen: audience.isOpen
    property Item focusBefore
    signal personChosen(var userId)

    onIsOpenChanged: {
        if (isOpen) {
            list.positionViewAtBeginning()
            focusBefore = Window.activeFocusItem
            KeyboardFocus.enclose(panel)
        } else {
            KeyboardFocus.release(panel)
            focusBefore?.forceActiveFocus()
        }
    }

    PointerShield {
        objectName: "aboveStoryAudience"
        anchors.fill: parent
        visible: sheet.isOpen
        onClicked: sheet.audience.close()
    }
    RoundedBox {
        id: panel

        property real drag: 0
        property real sunk: sheet.isOpen ? drag / height : 1        // of its height

        objectName: "storyAudience"
        y: sheet.height - (1 - sunk) * height
        width: sheet.width
        height: 0.55 * sheet.height
        visible: sunk < 1
        radius: 24
        bottomLeftRadius: 0
        bottomRightRadius: 0
        color: Theme.unloadedPictureColor
        Behavior on sunk {
            enabled: !pull.active
            NumberAnimation { duration: Motion.ms(240); easing.type: Easing.OutCubic }
        }

        PointerShield { anchors.fill: parent }
        Column {
            id: head
            objectName: "storyAudienceHead"
            width: parent.width
            topPadding: 8
            bottomPadding: 12
            spacing: 8

            FlingHandler {
                id: pull

                xAxis.enabled: false
                onActiveTranslationChanged: if (active) panel.drag = Math.max(0, Math.min(activeTranslation.y, panel.height - 1))
                onActiveChanged: if (!active) Qt.callLater(letGo)       // once the panel may glide again

                function letGo() {
                    if (panel.drag > 80 || speed.y > 600)
                        sheet.audience.close()
                    panel.drag = 0
                }
            }
            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 40
                height: 4
                radius: 2
                color: Qt.alpha("white", 0.3)
            }
            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                topPadding: 4
                spacing: 20

                Counter {
                    icon: "visibility"
                    count: sheet.audience.viewCount
                }
                Counter {
                    objectName: "storyLikeCount"
                    visible: count > 0
                    icon: "favorite"
                    color: Theme.likedStoryColor
                    count: sheet.audience.likeCount
                }
            }
            Label {
                objectName: "storyAudienceTitle"
                anchors.horizontalCenter: parent.horizontalCenter
                text: sheet.audience.title
                color: Qt.alpha("white", 0.7)
                font.pixelSize: 13
            }
        }
        RowList {
            id: list

            function enter(index) {
                currentIndex = Math.max(0, Math.min(index, count - 1))
                currentItem.forceActiveFocus()
            }

            anchors { left: parent.left; right: parent.right; top: head.bottom; bottom: parent.bottom }
            visible: !sheet.audience.isLoading
            highlightMoveDuration: 0
            keyNavigationEnabled: false
            model: sheet.audience.rows
            delegate: PersonRow {
                id: row

                required property int index
                required property storyWatcher record

                objectName: "watcher" + record.id
                width: list.width
                isOnDark: true
                name: record.name
                nameColor: "white"
                subtitle: record.when
                subtitleColor: Qt.alpha("white", 0.6)
                avatarUrl: record.avatarUrl
                avatar.color: Theme.dark ? Theme.seenStoryColor : Theme.primaryColor
                avatar.letterColor: "white"
                onClicked: sheet.personChosen(record.id)
                Keys.onUpPressed: list.enter(index - 1)
                Keys.onDownPressed: list.enter(index + 1)

                Rectangle {
                    parent: row
                    x: 68
                    width: row.width - x
                    height: 1
                    visible: row.index > 0
                    color: Qt.alpha("white", 0.08)
                }
                Icon {
                    objectName: "watcherLike" + row.record.id
                    visible: row.record.hasLiked
                    name: "favorite"
                    size: 20
                    color: Theme.likedStoryColor
                }
            }
        }
        Label {
            objectName: "noStoryWatchers"
            anchors.centerIn: list
            visible: list.visible && list.count === 0
            text: Texts.noStoryViewers
            color: Qt.alpha("white", 0.6)
            font.pixelSize: 14
        }
        HoneycombLoader {
            anchors.centerIn: list
            visible: sheet.audience.isLoading
        }
    }

    component Counter: Row {
        property alias icon: sign.name
        property alias color: sign.color
        property int count

        spacing: 6

        Icon {
            id: sign
            anchors.verticalCenter: parent.verticalCenter
            size: 20
            color: "white"
        }
        Label {
            anchors.verticalCenter: parent.verticalCenter
            text: parent.count
            color: "white"
            font { pixelSize: 16; weight: 600 }
        }
    }
}
