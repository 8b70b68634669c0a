import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with a post, beside its bubble and below emoji to react with. The feed blurs meanwhile.
Popup {
    id: popup

    required property shownPost post
    required property rect bubbleArea
    readonly property point place: PostPlaces.menu(Qt.size(width, height), bubbleArea, post)
    property real growth: 0.8
    signal reacted(string emoji)
    signal copyWanted()

    component Entry: MenuItem {
        implicitHeight: 44
        font.pixelSize: 15
        iconColor: textColor
    }

    objectName: "postMenu"
    isBeside: true
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    NumberAnimation on growth {
        to: 1
        duration: Motion.ms(200)
        easing.type: Easing.OutBack
    }
    LiteBlur {
        anchors.fill: parent
        opacity: popup.shown
        backdrop: popup.Window.window ? popup.Window.window.pageLayer : null
        sigma: 15

        Rectangle {
            anchors.fill: parent
            color: Qt.alpha("black", 0.3)
        }
    }
    RoundedBox {
        id: box
        x: popup.place.x
        y: Math.min(popup.place.y, popup.height - height - 4)
        width: 180
        height: rows.height
        opacity: Math.min(popup.growth, popup.isOpen ? 1 : popup.shown)
        scale: popup.growth
        transformOrigin: Item.TopLeft
        radius: 12
        color: Theme.menuColor
        shadowColor: Qt.alpha("black", 0.3)
        shadowOffset: 4
        shadowBlur: 20

        RoundedClip {
            anchors.fill: parent
            radius: box.radius

            Column {
                id: rows

                readonly property Item menu: popup      // for MenuItems

                width: parent.width

                Entry {
                    objectName: "copyPostItem"
                    icon: "content_copy"
                    text: Texts.copyPost
                    onClicked: popup.copyWanted()
                }
                Entry {
                    objectName: "forwardPostItem"
                    icon: "forward"
                    text: Texts.forwardPost
                    onClicked: AppToast.show(Texts.forwardPostSoon)
                }
                Entry {
                    objectName: "savePostItem"
                    visible: popup.post.hasImageUrl
                    icon: "download"
                    text: Texts.savePost
                    onClicked: AppToast.show(Texts.savePostSoon)
                }
                Entry {
                    objectName: "sharePostItem"
                    visible: popup.post.hasImageUrl
                    icon: "share"
                    text: Texts.sharePost
                    onClicked: AppToast.show(Texts.sharePostSoon)
                }
            }
        }
    }
    Item {
        anchors.fill: parent
        opacity: popup.shown

        QuickReactionPanel {
            anchors.horizontalCenter: parent.horizontalCenter
            y: PostPlaces.menuBarTop(box.y, box.height)
            onReacted: emoji => {
                popup.close()
                popup.reacted(emoji)
            }
            onMoreWanted: popup.close()
        }
    }
}
