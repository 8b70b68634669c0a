import QtQuick
import Kolta.Ui

// The icons of the picker's categories, and a line under the one that is open.
Flickable {
    id: bar

    required property var categories
    required property int current
    required property real place            // of the line: between two categories while the pages turn
    required property color iconColor
    required property color chosenIconColor
    required property color indicatorColor
    property var names: ({})                // by category, where they have any
    readonly property real tabWidth: categories.length > 8 ? Math.max(44, width / categories.length) : width / categories.length
    readonly property var icons: ({
        recent: "access_time", animals: "pets", foods: "fastfood", activities: "sports_soccer", travel: "directions_car",
        objects: "lightbulb_outline", symbols: "emoji_symbols", flags: "outlined_flag"
    })
    readonly property var filledIcons: ["pets", "fastfood", "sports_soccer", "directions_car"]
    signal chosen(int index)

    contentWidth: tabWidth * categories.length
    interactive: contentWidth > width
    boundsBehavior: Flickable.StopAtBounds
    clip: interactive
    onPlaceChanged: contentX = Math.max(0, Math.min(contentWidth - width, (place + 0.5) * tabWidth - width / 2))

    Row {
        Keys.onLeftPressed: KeyboardFocus.step(false)
        Keys.onRightPressed: KeyboardFocus.step(true)

        Repeater {
            model: bar.categories

            Pressable {
                id: tab

                readonly property string icon: bar.icons[modelData] ?? "insert_emoticon"
                readonly property bool isFilled: bar.filledIcons.includes(icon)
                readonly property color color: index === bar.current ? bar.chosenIconColor : bar.iconColor

                objectName: modelData + "Emojis"
                width: bar.tabWidth
                height: bar.height
                hasVeil: false
                hasFocusRing: false
                Accessible.role: Accessible.PageTab
                Accessible.name: bar.names[modelData] ?? modelData
                onClicked: bar.chosen(index)

                Rectangle {
                    anchors { fill: parent; leftMargin: 2; rightMargin: 2; topMargin: 6; bottomMargin: 6 }
                    radius: 8
                    color: Theme.hoverColor
                    visible: tab.isHovered || tab.activeFocus && KeyboardFocus.isShown
                }
                Tip {
                    text: bar.names[modelData] ?? ""
                }
                Icon {
                    anchors.centerIn: parent
                    visible: !tab.isFilled
                    name: tab.icon
                    size: 20
                    color: tab.color
                }
                Loader {
                    anchors.centerIn: parent
                    active: tab.isFilled
                    sourceComponent: OutlinedIcon {
                        name: tab.icon
                        size: 20
                        color: tab.color
                    }
                }
            }
        }
    }
    Rectangle {
        x: (bar.place + 0.5) * bar.tabWidth - width / 2
        y: bar.height - height
        width: 20
        height: 2
        radius: 1
        color: bar.indicatorColor
    }
}
