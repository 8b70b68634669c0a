import QtQuick
import Kolta.Ui
import Kolta.Screens

// Lets the user choose to whom something is sent on. Whoever shows it fills the choice.
FocusScope {
    id: picker

    property alias title: title.text
    property alias subtitle: subtitle.text
    property string actionLabel
    property bool isBusy: false             // nothing can be changed
    property alias headerExtra: extra.data
    readonly property RecipientChoice choice: RecipientChoice {}
    signal submitted()
    signal cancelled()

    function toggle(chatId) {
        if (!isBusy)
            choice.toggle(chatId)
    }
    function restart() {                    // for somebody else's chats
        search.text = ""
        choice.clear()
    }
    function submit() {
        if (!isBusy && choice.count > 0)
            submitted()
    }

    Column {
        id: titles
        anchors { left: parent.left; leftMargin: 16; right: extra.left; rightMargin: extra.width > 0 ? 8 : 0 }
        y: 10 + (44 - height) / 2
        spacing: 2

        Label {
            id: title
            width: parent.width
            font { pixelSize: 20; weight: 700 }
        }
        Label {
            id: subtitle
            objectName: "pickerSubtitle"
            width: parent.width
            visible: text !== ""
            color: Theme.textSecondaryColor
            font.pixelSize: 13
        }
    }
    Row {
        id: extra
        anchors { right: closeButton.left; rightMargin: 12; verticalCenter: closeButton.verticalCenter }
    }
    ProfileRoundIconButton {
        id: closeButton
        objectName: "closePickerButton"
        anchors { right: parent.right; rightMargin: 16 }
        y: 10
        icon: "close"
        label: Texts.cancel
        onClicked: picker.cancelled()
    }
    TextField {
        id: search
        objectName: "recipientSearch"
        anchors { left: parent.left; right: parent.right; top: closeButton.bottom; margins: 16; topMargin: 12 }
        height: 42
        focus: true
        color: Theme.cardColor
        hasOutline: false
        icon: "search"
        hint: Texts.searchRecipients
        onTextChanged: picker.choice.query = text
        // What is found first is chosen, and the next name can be typed; without a name the choice is made.
        onAccepted: {
            if (picker.choice.query === "") {
                picker.submit()
            } else if (list.count > 0) {
                picker.toggle(picker.choice.firstFound())
                text = ""
            }
        }
        Keys.onDownPressed: if (list.count > 0) list.enter()
    }
    Connections {                           // a held Enter chooses who was found, and doesn't send at once
        target: search.input.Keys
        function onPressed(event) {
            if (event.isAutoRepeat && [Qt.Key_Return, Qt.Key_Enter].includes(event.key))
                event.accepted = true
        }
    }
    RowList {
        id: list
        objectName: "recipients"

        function enter() {
            currentIndex = 0
            positionViewAtBeginning()
            currentItem.forceActiveFocus()
        }
        function step(isDown) {
            if (!isDown && currentIndex === 0) {
                search.forceActiveFocus()
                positionViewAtBeginning()
                return
            }
            if (isDown)
                incrementCurrentIndex()
            else
                decrementCurrentIndex()
            currentItem.forceActiveFocus()
        }

        anchors { left: parent.left; right: parent.right; top: search.bottom; topMargin: 8; bottom: action.top; bottomMargin: 8 }
        visible: count > 0
        bottomMargin: 12
        highlightMoveDuration: 0
        model: picker.choice.recipients
        header: Column {
            width: list.width
            onHeightChanged: Qt.callLater(list.positionViewAtBeginning)     // or the list stays where its rows are

            ProfileSectionTitle {
                objectName: "recentTitle"
                x: 16
                visible: quick.visible
                topPadding: 4
                bottomPadding: 8
                text: Texts.recentRecipients
            }
            ListView {
                id: quick
                objectName: "quickRecipients"
                x: 12
                width: parent.width - 24
                height: 96
                visible: count > 0
                orientation: ListView.Horizontal
                boundsBehavior: Flickable.StopAtBounds
                clip: true
                spacing: 4
                model: picker.choice.quick
                delegate: QuickRecipient {
                    objectName: "quick" + model.chatId
                    name: model.name
                    avatarUrl: model.avatarUrl
                    isSelf: model.isSelf
                    isGroup: model.isGroup
                    isChosen: model.isChosen
                    onClicked: picker.toggle(model.chatId)
                }
            }
            ProfileSectionTitle {
                objectName: "recipientsTitle"
                x: 16
                topPadding: 8
                bottomPadding: 8
                text: picker.choice.query === "" ? Texts.allRecipients : Texts.foundRecipients
            }
        }
        delegate: RecipientRow {
            objectName: "recipient" + model.chatId
            x: 16
            width: list.width - 32
            name: model.name
            subtitle: model.subtitle
            avatarUrl: model.avatarUrl
            isSelf: model.isSelf
            isGroup: model.isGroup
            isChosen: model.isChosen
            isFirst: index === 0
            isLast: index === list.count - 1
            onClicked: picker.toggle(model.chatId)
            Keys.onUpPressed: list.step(false)
            Keys.onDownPressed: list.step(true)
        }
    }
    Label {
        objectName: "nobodyFound"
        anchors.centerIn: list
        visible: list.count === 0
        text: Texts.nothingFound
        color: Theme.textSecondaryColor
        font.pixelSize: 15
    }
    SendActionButton {
        id: action

        readonly property bool isReady: picker.choice.count > 0

        objectName: "submitRecipients"
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 16; bottomMargin: 12 }
        enabled: isReady && !isBusy
        isBusy: picker.isBusy
        color: isReady ? Theme.accentColor : Theme.cardColor
        textColor: isReady ? Theme.onAccentColor : Theme.textSecondaryColor
        text: isReady ? picker.actionLabel + " · " + picker.choice.count : Texts.chooseRecipient
        onClicked: picker.submit()
    }
}
