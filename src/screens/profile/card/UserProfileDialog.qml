import QtQuick
import Kolta.Ui
import Kolta.Screens

// The card of another person. showUserProfileModal() opens it.
Popup {
    id: dialog

    property alias subject: person.subject
    readonly property cardLook look: person.look

    function showFocused() {
        const item = Window.activeFocusItem
        let ancestor = item
        while (ancestor && ancestor !== column)
            ancestor = ancestor.parent
        if (ancestor && KeyboardFocus.isShown) {
            const top = item.mapToItem(column, 0, 0).y
            view.scrollTo(Math.max(top + item.height + 16 - view.height, Math.min(view.contentY, top - 16)))
        }
    }

    objectName: "personCard"
    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
    Window.onActiveFocusItemChanged: showFocused()
    Keys.onUpPressed: view.scrollTo(view.contentY - 60)
    Keys.onDownPressed: view.scrollTo(view.contentY + 60)

    PersonCard {
        id: person
        onFinished: dialog.close()
    }
    Item {
        anchors.centerIn: parent
        width: Math.min(400, dialog.width - 48)
        height: Math.min(720, dialog.height - 80)
        opacity: dialog.shown
        scale: 0.94 + 0.06 * dialog.shown

        RoundedBox {
            anchors.fill: parent
            radius: 20
            color: Theme.sheetBackgroundColor
            shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.2)
            shadowOffset: 10
            shadowBlur: 40
        }
        PointerShield {
            anchors.fill: parent
        }
        RoundedClip {
            anchors.fill: parent
            radius: 20

            Flickable {
                id: view

                function scrollTo(y) { contentY = Math.max(0, Math.min(y, contentHeight - height)) }

                objectName: "personCardView"
                anchors.fill: parent
                contentHeight: column.height
                boundsBehavior: Flickable.StopAtBounds

                Column {
                    id: column

                    readonly property real inner: width - 32

                    width: view.width
                    topPadding: 8
                    bottomPadding: 16
                    spacing: 16

                    PersonCardHead {
                        x: 16
                        width: column.inner
                        card: person
                    }
                    PersonCardActions {
                        x: 16
                        width: column.inner
                        card: person
                    }
                    PersonCardInfo {
                        x: 16
                        width: column.inner
                        card: person
                    }
                    Column {                // the strip has its own distances
                        width: parent.width

                        UserProfilePhotosCarousel {
                            width: parent.width
                            userId: dialog.look.isAuthorized ? dialog.look.userId : 0
                        }
                        UserProfileStoriesStrip {
                            width: parent.width
                            userId: dialog.look.userId
                        }
                    }
                    SharedSection {
                        x: 16
                        width: column.inner
                        chatId: dialog.look.isAuthorized ? dialog.look.chatId : 0
                        closingTime: 330
                        onMessageWanted: messageId => person.showMessage(messageId)
                    }
                    PersonCardDangers {
                        x: 16
                        width: column.inner
                        card: person
                    }
                }
                ScrollBar {
                    target: view
                }
            }
        }
    }
}
