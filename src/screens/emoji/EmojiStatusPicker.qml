import QtQuick
import Kolta.Ui
import Kolta.Screens

// The choice of one's own emoji status: packs, a search, and the emoji themselves.
FocusScope {
    id: picker

    property Popup popup                    // in which it lies
    signal chosen()

    function show(pack) {
        choice.select(pack)
        grid.forceActiveFocus()
    }

    EmojiStatusChoice {
        id: choice
        onChosen: picker.chosen()
    }
    ListView {
        id: packStrip
        anchors { left: parent.left; right: parent.right; leftMargin: 8; rightMargin: 8 }
        height: 48
        orientation: ListView.Horizontal
        boundsBehavior: Flickable.StopAtBounds
        spacing: 4
        clip: true
        model: choice.packs
        header: EmojiStripTab {
            objectName: "recentEmojis"
            width: choice.hasRecents ? 44 : 0
            y: 4
            visible: choice.hasRecents
            name: Texts.recentEmojis
            icon: "schedule"
            isChosen: choice.shownPack === EmojiStatusChoice.RecentEmojis
            onClicked: picker.show(EmojiStatusChoice.RecentEmojis)
            onActiveFocusChanged: if (activeFocus) packStrip.positionViewAtBeginning()
        }
        delegate: EmojiStripTab {
            objectName: "emojiPack" + index
            y: 4
            name: modelData.name
            url: modelData.previewUrl
            isChosen: choice.shownPack === modelData.id
            onClicked: picker.show(modelData.id)
            onActiveFocusChanged: {
                if (!activeFocus)
                    return
                packStrip.currentIndex = index              // from there the arrow keys go on
                packStrip.positionViewAtIndex(index, ListView.Contain)
            }
        }
        footer: Item {
            width: choice.isLoaded || choice.note !== "" ? 0 : 40
            height: packStrip.height
            HoneycombLoader {
                anchors.centerIn: parent
                visible: parent.width > 0
                size: 16
                strokeWidth: 2
            }
        }
        SidewaysWheel { strip: packStrip }
    }
    EmojiSearchBar {
        id: search
        anchors { left: parent.left; right: parent.right; top: packStrip.bottom; margins: 8; topMargin: 4 }
        choice: choice
        onFinished: grid.forceActiveFocus()
    }
    CustomEmojiGrid {
        id: grid
        objectName: "statusGrid"
        anchors { left: parent.left; right: parent.right; top: search.bottom; bottom: parent.bottom; leftMargin: 8; rightMargin: 8; topMargin: 4 }
        focus: true
        visible: count > 0
        enabled: !choice.isBusy
        model: choice.cells
        Keys.onPressed: event => {
            if (event.key >= Qt.Key_Left && event.key <= Qt.Key_Down)
                KeyboardFocus.setShown(true)
            event.accepted = [Qt.Key_Return, Qt.Key_Enter, Qt.Key_Space].includes(event.key) && currentItem !== null
            if (event.accepted && event.modifiers & Qt.ShiftModifier)
                currentItem.held()
            else if (event.accepted)
                currentItem.tapped()
        }
        header: Label {
            width: grid.width
            height: 32
            text: Texts.holdForTimer
            color: Theme.textSecondaryColor
            font { pixelSize: 11; weight: 500 }
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
        }
        delegate: EmojiPressCell {
            id: cell
            objectName: modelData.clears ? "clearStatus" : "statusCell" + index
            width: grid.cellWidth
            height: grid.cellHeight
            isWorn: modelData.isWorn
            isCurrent: GridView.isCurrentItem && grid.activeFocus
            Accessible.name: modelData.name
            onTapped: choice.choose(modelData)
            onHeld: modelData.clears ? choice.choose(modelData) : durations.openFor(modelData)

            EmojiStatusIcon {
                visible: !modelData.clears
                status: modelData.emoji
                size: 40
                yieldable: true
                color: Theme.foregroundColor
            }
            OutlinedIcon {
                anchors.centerIn: parent
                visible: modelData.clears
                name: "not_interested"
                size: 28
                color: Theme.textSecondaryColor
            }
        }
    }
    Label {
        objectName: "emojiNote"
        anchors { horizontalCenter: grid.horizontalCenter; verticalCenter: grid.verticalCenter }
        width: parent.width - 32
        visible: text !== ""
        text: choice.note
        color: Theme.textSecondaryColor
        font.pixelSize: 15
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    Loader {
        anchors.centerIn: grid
        active: choice.isWaiting
        sourceComponent: HoneycombLoader {
            size: 28
            strokeWidth: 2
            colors: [Theme.textSecondaryColor, Theme.textSecondaryColor]
        }
    }
    PopupLoader {
        id: durations

        property var cell

        function openFor(chosen) {
            cell = chosen
            open()
        }

        sourceComponent: EmojiDurationMenu {
            emoji: durations.cell.emoji
            behind: picker.popup
            onChosen: seconds => choice.choose(durations.cell, seconds)
            onCustomWanted: period.open()
        }
    }
    PopupLoader {
        id: period
        sourceComponent: StatusPeriodSheet {
            onChosen: seconds => choice.choose(durations.cell, seconds)
        }
    }
}
