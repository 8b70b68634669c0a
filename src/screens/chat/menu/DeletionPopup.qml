import QtQuick
import Kolta.Ui
import Kolta.Screens

// Asks for whom a message is to be deleted, beside a sharp picture of its bubble.
Popup {
    id: popup

    required property deletionChoice choice
    required property Item bubble           // null: the question stands in the middle
    property rect bubbleArea
    property real arrival: 0                // 0 to 1
    signal wholeAlbumWanted()
    signal chosen(bool forEveryone)

    function choose(forEveryone) {
        close()
        chosen(forEveryone)
    }

    isBeside: bubble !== null
    onOpened: {
        if (bubble !== null)
            bubbleArea = bubble.mapToItem(popup, 0, 0, bubble.width, bubble.height)
        arriving.start()
    }
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    NumberAnimation {
        id: arriving
        target: popup
        property: "arrival"
        to: 1
        duration: Motion.ms(180)
        easing.type: Easing.OutCubic
    }
    LiteBlur {
        anchors.fill: parent
        opacity: popup.shown
        backdrop: popup.Window.window ? popup.Window.window.pageLayer : null
        sigma: 9

        Rectangle {
            anchors.fill: parent
            color: Qt.alpha("black", Theme.lite ? 0.18 : 0.12)
        }
    }
    BubblePicture {
        x: popup.bubbleArea.x
        y: popup.bubbleArea.y
        width: popup.bubbleArea.width
        height: popup.bubbleArea.height
        bubble: popup.bubble
        opacity: popup.shown
    }
    RoundedBox {
        id: card

        readonly property point place: MessagePlaces.deletion(Qt.size(popup.width, popup.height), Qt.size(width, height),
                                                              popup.bubbleArea, popup.choice.isMine)

        x: place.x
        y: place.y
        width: 240
        height: rows.height
        opacity: popup.arrival * (popup.isOpen ? 1 : popup.shown)
        scale: 0.92 + 0.08 * popup.arrival
        transformOrigin: popup.choice.isMine ? Item.TopRight : Item.TopLeft
        radius: 14
        color: Qt.alpha(Theme.surfaceColor, 0.94)
        borderColor: Qt.alpha(Theme.textSecondaryColor, 0.12)
        borderWidth: 0.5
        shadowColor: Qt.alpha("black", 0.26)
        shadowOffset: 8
        shadowBlur: 24

        PointerShield {
            anchors.fill: parent
        }
        Column {
            id: rows
            width: parent.width

            Label {
                id: question
                objectName: "deletionQuestion"
                width: parent.width
                visible: text !== ""
                padding: 12
                text: popup.choice.loss !== "" ? popup.choice.loss
                    : popup.choice.photos > 1 ? Texts.deletePhotos.arg(popup.choice.photos) : ""
                color: Theme.textSecondaryColor
                font { pixelSize: 13; weight: 500 }
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
            }
            DeletionRow {
                objectName: "wholeAlbumButton"
                visible: popup.choice.loss !== ""
                hasLine: true
                color: Theme.foregroundColor
                text: Texts.takeWholeAlbum
                icon: "photo_library"
                onClicked: popup.wholeAlbumWanted()
            }
            DeletionRow {
                objectName: "deleteForMeButton"
                hasLine: question.visible
                text: popup.choice.isSingle ? Texts.delete : Texts.deleteForMe
                icon: popup.choice.isSingle ? "delete_outline" : "person_outline"
                onClicked: popup.choose(popup.choice.isSingle)      // what nobody else has goes everywhere
            }
            DeletionRow {
                objectName: "deleteForEveryoneButton"
                visible: !popup.choice.isSingle && popup.choice.isForEveryone
                hasLine: true
                text: Texts.deleteForEveryone
                icon: "people_outline"
                onClicked: popup.choose(true)
            }
        }
    }
}
