import QtQuick
import Kolta.Ui
import Kolta.Screens

// One pinned message over the conversation. A tap leads to it and shows the next older one.
GlassCapsule {
    id: capsule

    required property PinnedBar pins
    property bool isLocked: false           // the chat: nothing of it is to be read over the lock
    readonly property pinnedMessage message: pins.shown
    readonly property bool isOne: pins.count < 2

    objectName: "pinnedCapsule"
    implicitWidth: 300                      // its content takes the width that there is
    visible: pins.count > 0
    leftPadding: 14
    rightPadding: 2
    Accessible.role: Accessible.Button
    Accessible.name: title.text
    Accessible.description: message.label
    pressMeaning: Texts.pinnedMessage       // of any number: quick clicks lead from one to the next
    onClicked: pins.follow()
    onIsLockedChanged: if (isLocked) [question, sheet].forEach(popup => popup.item?.close())

    PointerShield {                         // for the buttons that mean nothing here
        parent: capsule
        z: -1
        anchors.fill: parent
    }
    PinSegments {
        id: segments
        anchors.verticalCenter: parent.verticalCenter
        height: 32
        count: capsule.pins.count
        index: capsule.pins.index
    }
    QuoteThumbnail {
        id: thumbnail
        anchors { left: segments.right; leftMargin: 10; verticalCenter: parent.verticalCenter }
        visible: preview.thumbnailUrl !== ""
        preview: capsule.message.preview
        size: 32
    }
    Column {
        anchors {
            left: thumbnail.visible ? thumbnail.right : segments.right
            leftMargin: thumbnail.visible ? 9 : 10
            right: action.left; rightMargin: 4
            verticalCenter: parent.verticalCenter
        }
        spacing: 1

        Label {
            id: title
            objectName: "pinnedTitle"
            width: parent.width
            text: capsule.isOne ? Texts.pinnedMessage : Texts.pinnedMessageNumber.arg(capsule.pins.count - capsule.pins.index)
            color: Theme.accentTextColor
            font { pixelSize: 12; weight: 600 }
        }
        RichText {
            objectName: "pinnedText"
            width: parent.width
            text: capsule.message.label
            color: Theme.foregroundColor
            font.pixelSize: 13
            maximumLineCount: 1
        }
    }
    IconButton {
        id: action
        objectName: "pinnedAction"
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        width: 42
        height: 34
        icon: capsule.isOne ? "close" : "format_list_bulleted"
        iconSize: 18
        color: Theme.textSecondaryColor
        label: capsule.isOne ? Texts.unpin : Texts.pinnedMessages.arg(capsule.pins.count)
        onClicked: capsule.isOne ? capsule.pins.askToUnpin(capsule.message.id) : sheet.open()
    }
    PopupLoader {
        id: sheet
        sourceComponent: PinnedSheet { pins: capsule.pins }
    }
    PopupLoader {
        id: question
        sourceComponent: PinDialog { pins: capsule.pins }
    }
    Connections {
        target: capsule.pins
        function onAsked() { question.open() }
    }
}
