import QtQuick
import Kolta.Ui
import Kolta.Screens

// The emoji that the user reacts with, and a way to all others. Floats above a message.
RoundedBox {
    id: panel

    property real shown: 0
    readonly property int count: Window.width < 400 ? 7 : 8
    signal reacted(string emoji, rect place)        // where it lies in the window
    signal moreWanted()

    implicitWidth: row.width + 16
    implicitHeight: 52
    radius: 26
    opacity: shown
    scale: 0.8 + 0.2 * shown
    color: Theme.surfaceColor
    shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.18)
    shadowOffset: 4
    shadowBlur: 16

    NumberAnimation on shown {
        to: 1
        duration: Motion.ms(200)
        easing.type: Easing.OutCubic
    }
    PointerShield {                         // beside an emoji is not outside
        anchors.fill: parent
    }
    Row {
        id: row
        anchors.centerIn: parent
        Keys.onLeftPressed: KeyboardFocus.step(false)
        Keys.onRightPressed: KeyboardFocus.step(true)

        Repeater {
            model: RecentReactions.current.slice(0, panel.count)

            Pressable {
                id: choice
                objectName: "quickReaction" + index
                width: 40
                height: 40
                radius: 12
                hasFocusRing: false
                Accessible.role: Accessible.Button
                Accessible.name: modelData
                onClicked: panel.reacted(modelData, picture.mapToItem(null, 0, 0, picture.width, picture.height))

                AppleEmoji {
                    id: picture
                    anchors.centerIn: parent
                    width: 32
                    height: 32
                    emoji: modelData
                }
            }
        }
        MoreReactionsButton {
            objectName: "moreQuickReactions"
            anchors.verticalCenter: parent.verticalCenter
            size: 32
            onClicked: panel.moreWanted()
        }
    }
}
