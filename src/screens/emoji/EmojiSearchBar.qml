import QtQuick
import Kolta.Ui
import Kolta.Screens

// Looks for custom emoji by a word or, while nothing is written, by what they are good for.
Rectangle {
    id: bar

    required property EmojiStatusChoice choice
    readonly property bool isExpanded: choice.text !== "" || field.input.activeFocus
    readonly property var categories: [
        { key: "hi", icon: "waving_hand" }, { key: "busy", icon: "do_not_disturb_on" }, { key: "work", icon: "work" },
        { key: "food", icon: "lunch_dining" }, { key: "home", icon: "bathtub" }, { key: "sleep", icon: "bedtime" },
        { key: "party", icon: "celebration" }, { key: "vacation", icon: "beach_access" }
    ]

    signal finished()                           // the keyboard is wanted elsewhere

    implicitHeight: 40
    radius: 20
    color: Theme.inputFillColor

    Icon {
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        name: "search"
        size: 20
        color: Theme.textSecondaryColor
    }
    TextField {
        id: field
        objectName: "emojiSearch"
        x: 30
        width: bar.isExpanded ? bar.width - x - clear.width - 4 : 90
        height: parent.height
        color: "transparent"
        hasOutline: false
        hint: Texts.emojiSearch
        font.pixelSize: 15
        onTextEdited: bar.choice.text = text

        Connections {
            target: bar.choice
            function onChoiceChanged() {
                if (field.text !== bar.choice.text)
                    field.text = bar.choice.text
            }
        }
    }
    IconButton {
        id: clear
        objectName: "clearEmojiSearch"
        anchors { right: parent.right; rightMargin: 2; verticalCenter: parent.verticalCenter }
        width: 36
        height: 36
        visible: bar.isExpanded
        icon: "close"
        iconSize: 18
        color: Theme.textSecondaryColor
        label: Texts.clearSearch
        onClicked: {
            bar.choice.text = ""
            bar.finished()
        }
    }
    ListView {
        id: strip
        anchors { left: parent.left; leftMargin: field.x + 90; right: parent.right; rightMargin: 12; top: parent.top; bottom: parent.bottom }
        visible: !bar.isExpanded            // and always in the same place: what moves as it appears seems to be under the pointer
        orientation: ListView.Horizontal
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        model: bar.categories

        delegate: Pressable {
            objectName: modelData.key + "Category"
            width: 40
            height: strip.height
            radius: 20
            Accessible.role: Accessible.Button
            Accessible.name: modelData.key
            onClicked: bar.choice.searchCategory(modelData.key)

            OutlinedIcon {
                anchors.centerIn: parent
                name: modelData.icon
                size: 22
                color: bar.choice.category === modelData.key ? Theme.foregroundColor : Theme.textSecondaryColor
            }
        }
        WheelHandler {                      // the usual wheel moves it sideways
            onWheel: event => strip.contentX = Math.max(0, Math.min(strip.contentX - event.angleDelta.y / 2,
                                                                    strip.contentWidth - strip.width))
        }
    }
}
