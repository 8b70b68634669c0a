import QtQuick
import Kolta.Ui

// All ordinary emoji: by category, and found by their English names.
FocusScope {
    id: picker

    property real emojiSize: 28
    property int columns: 0                 // 0 = as many as have room
    property string firstCategory: "smileys"
    property bool hasRecent: false          // a category of those that were picked last
    property bool hasEraser: false          // a key that takes back what was written
    property color color: Theme.cardColor
    property color iconColor: Theme.textSecondaryColor
    property color chosenIconColor: Theme.foregroundColor
    property color indicatorColor: Theme.smartColor
    property color textColor: Theme.foregroundColor
    property alias fieldColor: search.color
    property color cellColor: Theme.selectedColor       // of the emoji that is pointed at
    property bool isByFont: false           // no pictures are fetched
    property bool isSearchFirst: false      // above the emoji, and the categories below them
    property alias categoryNames: bar.names
    property alias searchHint: search.hint
    // Those that hold any; they stay as they are while the picker is there.
    readonly property var categories: hasRecent && EmojiSet.emojis("recent").length > 0 ? ["recent", ...EmojiSet.categories()]
                                                                                        : EmojiSet.categories()
    readonly property string category: categories[pages.current]
    signal picked(string emoji)
    signal categoryChosen(string category)
    signal erasureWanted()

    function page() { return found.visible ? found : pages.page() }
    function pick(emoji) {
        EmojiSet.notePicked(emoji)
        picked(emoji)
    }
    function handle(event) {
        const page = picker.page()
        const steps = { [Qt.Key_Left]: -1, [Qt.Key_Right]: 1, [Qt.Key_Up]: -page.columns, [Qt.Key_Down]: page.columns }
        const isPlain = (event.modifiers & ~Qt.KeypadModifier) === Qt.NoModifier
        event.accepted = true
        if (isPlain && event.key in steps)
            page.step(steps[event.key])
        else if (event.key === Qt.Key_Menu || event.key === Qt.Key_F10 && event.modifiers === Qt.ShiftModifier)
            page.askForTone(page.chosen)
        else
            event.accepted = false
    }

    Component.onCompleted: search.input.Keys.forwardTo = [keys]         // before the text moves its cursor

    Item {
        id: keys
        Keys.onPressed: event => picker.handle(event)
    }
    Rectangle {
        anchors.fill: parent
        color: picker.color
    }
    EmojiCategoryBar {
        id: bar
        y: picker.isSearchFirst ? picker.height - height : 0
        width: parent.width
        height: 46
        categories: picker.categories
        place: pages.place
        current: pages.current
        iconColor: picker.iconColor
        chosenIconColor: picker.chosenIconColor
        indicatorColor: picker.indicatorColor
        onChosen: index => {
            search.text = ""
            pages.turnTo(index)
        }
    }
    EmojiPages {
        id: pages
        y: picker.isSearchFirst ? search.height + 16 : bar.height
        width: parent.width
        height: picker.height - bar.height - search.height - 16
        visible: !found.visible
        categories: picker.categories
        current: Math.max(0, picker.categories.indexOf(picker.firstCategory))
        emojiSize: picker.emojiSize
        fixedColumns: picker.columns
        isByFont: picker.isByFont
        cellColor: picker.cellColor
        onPicked: emoji => picker.pick(emoji)
        onTurned: picker.categoryChosen(picker.category)
    }
    EmojiPage {
        id: found
        objectName: "foundEmojis"
        anchors.fill: pages
        visible: search.text.trim() !== ""
        emojis: visible ? EmojiSet.search(search.text) : []
        emojiSize: picker.emojiSize
        fixedColumns: picker.columns
        isByFont: picker.isByFont
        cellColor: picker.cellColor
        onEmojisChanged: {
            contentY = 0
            chosen = emojis.length > 0 ? 0 : -1
        }
        onPicked: emoji => picker.pick(emoji)
    }
    Label {
        anchors.centerIn: found
        visible: found.visible && found.emojis.length === 0
        text: Texts.nothingFound
        color: picker.iconColor
        font.pixelSize: 14
    }
    TextField {
        id: search
        objectName: "emojiSearch"
        x: 8
        y: picker.isSearchFirst ? 8 : picker.height - height - 8
        width: eraser.x - 8 - x
        height: 36
        focus: true
        radius: 10
        hasOutline: false
        icon: "search"
        hint: Texts.searchEmoji
        hintColor: picker.iconColor
        font.pixelSize: 14
        input.color: picker.textColor
        onAccepted: {
            const page = picker.page()
            if (page.chosen >= 0)
                picker.pick(page.emojis[page.chosen])
        }
    }
    IconButton {
        id: eraser
        objectName: "eraseButton"
        anchors { right: parent.right; rightMargin: visible ? 4 : 0; verticalCenter: search.verticalCenter }
        width: visible ? 36 : 0
        height: 36
        visible: picker.hasEraser
        icon: "backspace"
        iconSize: 20
        color: picker.iconColor
        label: Texts.eraseCharacter
        onClicked: picker.erasureWanted()
    }
}
