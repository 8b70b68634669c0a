import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks into which chat a post is to be copied.
Popup {
    id: picker

    signal picked(var chatId)

    function pick(chatId) {
        close()
        picked(chatId)
    }

    objectName: "copyToChatPicker"
    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
    onOpened: field.forceActiveFocus()

    CopyTargets {
        id: targets
        query: field.text
    }
    RoundedBox {
        anchors.centerIn: parent
        width: Math.min(320, picker.width - 32)
        height: Math.min(400, picker.height - 64)
        opacity: picker.shown
        scale: 0.94 + 0.06 * picker.shown
        radius: 16
        color: Theme.surfaceColor

        PointerShield {
            anchors.fill: parent
        }
        Label {
            x: 16
            anchors.verticalCenter: closeButton.verticalCenter
            text: Texts.whereToCopyPost
            font { pixelSize: 16; weight: 600 }
        }
        IconButton {
            id: closeButton
            objectName: "closeCopyPicker"
            anchors { right: parent.right; top: parent.top; margins: 6 }
            icon: "close"
            iconSize: 20
            color: Theme.textSecondaryColor
            label: Texts.cancel
            onClicked: picker.close()
        }
        TextField {
            id: field
            objectName: "copySearch"
            anchors { left: parent.left; right: parent.right; margins: 16; top: closeButton.bottom; topMargin: 2 }
            icon: "search"
            hint: Texts.searchPostTargets
            Keys.onDownPressed: {
                if (list.count === 0)       // the name can still be corrected
                    return
                KeyboardFocus.setShown(true)
                list.forceActiveFocus()
            }
        }
        RowList {
            id: list
            objectName: "copyTargets"
            anchors { left: parent.left; right: parent.right; top: field.bottom; bottom: parent.bottom; topMargin: 8; bottomMargin: 8 }
            activeFocusOnTab: true
            Keys.onUpPressed: event => {
                event.accepted = currentIndex === 0         // else the list itself goes up
                if (event.accepted)
                    field.forceActiveFocus()
            }
            model: targets.rows
            emptyText: Texts.noPostTargets
            delegate: PersonRow {
                required property var modelData

                objectName: "copyTo" + modelData.chatId
                width: list.width
                activeFocusOnTab: false     // the list is one stop, with arrows inside
                name: modelData.name
                avatarUrl: modelData.avatarUrl
                onClicked: picker.pick(modelData.chatId)
            }
        }
    }
}
