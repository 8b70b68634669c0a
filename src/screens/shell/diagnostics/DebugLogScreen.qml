import QtQuick
import Kolta.Ui
import Kolta.Screens

// The diagnostic log of this run, with what a developer does with it.
Page {
    id: screen

    readonly property bool isWide: width >= 620
    property bool isFollowing: true         // the newest entry stays in sight

    function showNewest() {
        if (!isFollowing)
            return
        list.forceLayout()
        list.positionViewAtEnd()
        list.positionViewAtEnd()            // its first guess at the heights above may be wrong
    }

    objectName: "debugLogScreen"
    closesOnEscape: true
    Component.onCompleted: Qt.callLater(showNewest)

    DebugLogRows {
        id: log
        onFollowed: Qt.callLater(screen.showNewest)
    }
    Connections {
        target: DiagnosticTools
        function onLogNotExported() { AppToast.show(Texts.logNotExported, { isError: true }) }
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
    }
    AppBar {
        id: bar
        anchors.top: titleBar.bottom
        width: parent.width
        title: Texts.debugLog
        subtitle: Texts.logEntries.arg(log.count)

        Item {                              // where the tools have room
            width: screen.isWide ? tools.width : 0
            height: 1
        }
    }
    Row {
        id: tools
        anchors { right: parent.right; rightMargin: 4; top: screen.isWide ? bar.top : bar.bottom; topMargin: 2 }

        component Tool: IconButton {
            property bool isOn: false

            color: isOn ? Theme.accentColor : Theme.textSecondaryColor
        }
        Tool {
            objectName: "logAutoScroll"
            icon: "vertical_align_bottom"
            label: Texts.logAutoScroll
            isOn: screen.isFollowing
            onClicked: {
                screen.isFollowing = !screen.isFollowing
                screen.showNewest()
            }
        }
        Tool {
            objectName: "logClear"
            icon: "delete_sweep"
            label: Texts.logClear
            onClicked: {
                DiagnosticTools.clearLog()
                log.refresh()
            }
        }
        Tool {
            objectName: "logCopy"
            icon: "content_copy"
            label: Texts.logCopyAll
            onClicked: {
                Clipboard.setText(log.text())
                AppToast.show(Texts.logLinesCopied.arg(log.count))
            }
        }
        Tool {
            icon: "science"
            label: Texts.logRunEcho
            onClicked: DiagnosticTools.runEchoProbe()
        }
        Tool {
            icon: "outbox"
            label: Texts.logRunOutbox
            onClicked: DiagnosticTools.runOutboxProbe()
        }
        Tool {
            objectName: "logMessagesProbe"
            icon: "waves"
            label: Texts.logRunMessages
            onClicked: DiagnosticTools.runMessagesProbe()
        }
        Tool {
            objectName: "logOutboxSwitch"
            icon: isOn ? "toggle_on" : "toggle_off"
            label: isOn ? Texts.logOutboxOn : Texts.logOutboxOff
            isOn: DiagnosticTools.writesThroughOutbox
            onClicked: DiagnosticTools.toggleOutbox()
        }
        Tool {
            objectName: "logStreamSwitch"
            icon: isOn ? "stream" : "remove"
            label: isOn ? Texts.logStreamsOn : Texts.logStreamsOff
            isOn: DiagnosticTools.readsFromStreams
            onClicked: DiagnosticTools.toggleStreams()
        }
        Tool {
            objectName: "logExport"
            icon: "ios_share"
            label: Texts.logExport
            onClicked: DiagnosticTools.exportLog()
        }
    }
    TextField {
        id: search
        objectName: "logSearch"
        anchors { left: parent.left; right: parent.right; margins: 12; top: screen.isWide ? bar.bottom : tools.bottom; topMargin: 4 }
        focus: true
        icon: "search"
        hint: Texts.logSearch
        onTextChanged: log.query = text

        IconButton {
            objectName: "logSearchClear"
            visible: search.text !== ""
            width: 32
            height: 32
            icon: "close"
            iconSize: 18
            label: Texts.clearSearch
            onClicked: search.text = ""
        }
    }
    ListView {
        id: chips
        anchors { left: parent.left; right: parent.right; top: search.bottom; topMargin: 8 }
        height: 30
        leftMargin: 12
        rightMargin: 12
        orientation: ListView.Horizontal
        boundsBehavior: Flickable.StopAtBounds
        spacing: 6
        model: log.categories.length        // the chips stay while one is chosen
        delegate: Pressable {
            id: chip

            readonly property var category: log.categories[index]
            readonly property color tint: Theme.dark ? category.color : Qt.darker(category.color, 1.6)

            objectName: "logChip" + category.name
            width: name.implicitWidth + 22
            height: 28
            radius: 14
            Accessible.role: Accessible.CheckBox
            Accessible.name: category.name
            Accessible.checked: category.isChosen
            onClicked: log.toggle(index)

            Rectangle {
                z: -1
                anchors.fill: parent
                radius: 14
                color: chip.category.isChosen ? chip.category.color : Qt.alpha(chip.category.color, 0.12)
                border { width: 1; color: Qt.alpha(chip.category.color, 0.5) }
            }
            Label {
                id: name
                anchors.centerIn: parent
                text: chip.category.name
                color: chip.category.isChosen ? Theme.onAccentColor : chip.tint
                font { pixelSize: 11; weight: 700 }
            }
        }
        SidewaysWheel { strip: chips }
    }
    Rectangle {                             // the colours are made for a dark ground
        anchors { left: parent.left; right: parent.right; top: chips.bottom; topMargin: 8; bottom: parent.bottom }
        color: Theme.logColor

        RowList {
            id: list
            objectName: "logRows"
            anchors { fill: parent; topMargin: 6; bottomMargin: 6 }
            move: null
            displaced: null
            model: log
            onWidthChanged: Qt.callLater(screen.showNewest)
            onHeightChanged: Qt.callLater(screen.showNewest)
            emptyText: log.isNarrowed ? Texts.logNothingFits : Texts.logIsEmpty
            delegate: LogRow {
                width: list.width
                canBeHeld: true
                onHeld: {
                    Clipboard.setText(log.lineOf(index))
                    AppToast.show(Texts.logEntryCopied)
                }
            }
        }
    }
}
