import QtQuick
import Kolta.Ui
import Kolta.Screens

// The frame of the signed-out pages: a column in the middle that scrolls when the window is low, and for pages that
// lead back a row with the arrow and the title.
FocusScope {
    id: page

    property string title
    property real maximumWidth: 400
    property alias spacing: column.spacing
    readonly property Item backdrop: background     // for frosted glass
    property QtObject shownForm                     // what is wrong with it comes into view
    readonly property string refusal: shownForm ? shownForm.error : ""
    readonly property bool isLow: height < 560
    property bool leadsBack: title !== ""
    signal backWanted()                             // by Escape
    readonly property real margin: width > 600 ? 48 : 24
    default property alias content: column.data

    function topOfColumn() { return Math.max(margin, (view.height - column.implicitHeight) / 2) }

    function showFocused() {
        const item = Window.activeFocusItem
        let ancestor = item
        while (ancestor && ancestor !== column)
            ancestor = ancestor.parent
        if (!ancestor) {
            view.returnToBounds()
            return
        }
        const top = topOfColumn() + item.mapToItem(column, 0, 0).y         // the column itself may not be there yet
        const wanted = Math.max(top + item.height + 32 - view.height, Math.min(view.contentY, top - 32))
        view.contentY = Math.max(0, Math.min(wanted, view.contentHeight - view.height))
    }

    function showHead() {                   // as much of it as there is room for
        view.contentY = 0
        showFocused()
    }

    function findWrongField(item) {
        if (item.errorText)
            return item
        for (let i = 0; i < item.children.length; ++i) {
            const field = findWrongField(item.children[i])
            if (field)
                return field
        }
        return null
    }

    focus: true
    Keys.onEscapePressed: event => {
        event.accepted = leadsBack
        if (leadsBack)
            backWanted()
    }
    onBackWanted: if (title !== "") Navigator.pop()
    Window.onActiveFocusItemChanged: showFocused()
    onRefusalChanged: if (refusal !== "") view.contentY = 0

    Connections {
        target: page.shownForm
        function onFieldsRefused() { page.findWrongField(column).input.forceActiveFocus() }
    }

    GradientBackground {
        id: background
        anchors.fill: parent
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
        transparent: true
    }
    Item {
        id: header
        y: titleBar.height
        width: parent.width
        height: page.title !== "" ? 48 : 0
        visible: height > 0

        IconButton {
            objectName: "backButton"
            x: 4
            anchors.verticalCenter: parent.verticalCenter
            icon: "arrow_back"
            label: Texts.back
            onClicked: Navigator.pop()
        }
        Label {
            x: 52
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - x - 16
            text: page.title
            font { pixelSize: 18; weight: 600 }
        }
    }
    Flickable {
        id: view
        y: header.y + header.height
        width: parent.width
        height: parent.height - y
        contentHeight: column.implicitHeight + 2 * page.margin
        interactive: contentHeight > height
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        onContentHeightChanged: {
            if (page.refusal !== "") {
                returnToBounds()
                return
            }
            page.showHead()
        }
        onHeightChanged: page.showHead()

        Column {
            id: column
            x: (view.width - width) / 2
            y: page.topOfColumn()
            width: Math.min(page.maximumWidth, view.width - 2 * page.margin)
        }
        ScrollBar {
            target: view
        }
    }
}
