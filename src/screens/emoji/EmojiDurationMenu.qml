import QtQuick
import Kolta.Ui

// For how long an emoji is to be worn. It stands alone before everything else.
Popup {
    id: menu

    required property var emoji             // an EmojiStatus
    property Item behind                    // the popup that it was asked for in
    readonly property var periods: [
        { label: Texts.forOneHour, icon: "timer", seconds: 3600 },
        { label: Texts.forTwoHours, icon: "timer", seconds: 7200 },
        { label: Texts.forEightHours, icon: "timelapse", seconds: 28800 },
        { label: Texts.forTwoDays, icon: "calendar_today", seconds: 172800 },
        { label: Texts.forAnotherPeriod, icon: "more_time", seconds: -1 }
    ]
    signal chosen(int seconds)
    signal customWanted()

    objectName: "durationMenu"
    style: Motion.focusMenuStyle
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    component Blur: LiteBlur {
        anchors.fill: parent
        opacity: menu.shown
        sigma: 16
    }
    Blur {
        backdrop: menu.Window.window ? menu.Window.window.pageLayer : null
    }
    Blur {
        backdrop: menu.behind
    }
    Rectangle {
        anchors.fill: parent
        color: Qt.alpha("black", 0.25)
        opacity: menu.shown
    }
    Column {
        anchors.centerIn: parent
        spacing: 20
        opacity: menu.shown

        EmojiStatusIcon {
            anchors.horizontalCenter: parent.horizontalCenter
            scale: Math.max(0.01, menu.shown)
            status: menu.emoji
            size: 96
            color: "white"
        }
        RoundedBox {
            id: card
            width: Math.min(260, menu.width - 32)
            height: rows.height
            radius: 14
            color: Theme.menuColor
            transform: Translate { y: 40 * (1 - menu.shown) }

            PointerShield { anchors.fill: parent }
            Column {
                id: rows
                width: parent.width

                Repeater {
                    model: menu.periods

                    Pressable {
                        objectName: "period" + modelData.seconds
                        width: rows.width
                        height: 48
                        radius: index === 0 || index === menu.periods.length - 1 ? 14 : 0
                        hasFocusRing: false
                        Accessible.role: Accessible.MenuItem
                        Accessible.name: modelData.label
                        onClicked: {
                            menu.close()
                            if (modelData.seconds > 0)
                                menu.chosen(modelData.seconds)
                            else
                                menu.customWanted()
                        }

                        Icon {
                            x: 16
                            anchors.verticalCenter: parent.verticalCenter
                            name: modelData.icon
                            size: 22
                            color: Theme.textSecondaryColor
                        }
                        Label {
                            x: 52
                            anchors.verticalCenter: parent.verticalCenter
                            width: parent.width - x - 12
                            text: modelData.label
                            font.pixelSize: 16
                        }
                        Divider {
                            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
                            visible: index < menu.periods.length - 1
                        }
                    }
                }
            }
        }
    }
}
