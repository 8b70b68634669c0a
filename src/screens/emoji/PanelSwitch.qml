import QtQuick
import Kolta.Ui

// Between stickers and custom emoji.
GlassCapsule {
    id: capsule

    property bool isSecond: false
    signal chosen(bool isSecond)

    implicitHeight: 36
    leftPadding: 3
    rightPadding: 3
    topPadding: 3
    hasVeil: false
    activeFocusOnTab: false

    component Segment: Pressable {
        property alias text: label.text

        width: label.implicitWidth + 28
        height: 30
        radius: 15
        hasVeil: false
        Accessible.role: Accessible.PageTab
        Accessible.name: text

        Label {
            id: label
            anchors.centerIn: parent
            font { pixelSize: 13; weight: 600 }
        }
    }
    Rectangle {
        readonly property Item under: capsule.isSecond ? emoji : stickers

        x: under.x
        width: under.width
        height: 30
        radius: 15
        color: Qt.alpha(Theme.foregroundColor, 0.12)
        Behavior on x { NumberAnimation { duration: Motion.ms(300); easing.type: Easing.OutQuint } }
        Behavior on width { NumberAnimation { duration: Motion.ms(300); easing.type: Easing.OutQuint } }
    }
    Segment {
        id: stickers
        objectName: "stickerMode"
        text: Texts.stickerPanel
        onClicked: capsule.chosen(false)
    }
    Segment {
        id: emoji
        objectName: "emojiMode"
        x: stickers.width
        text: Texts.emojiPanel
        onClicked: capsule.chosen(true)
    }
}
