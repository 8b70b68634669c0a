import QtQuick
import Kolta.Ui

// Further ways to attach something, above the button that was held.
Popup {
    id: popup

    required property Item button
    property point anchor                   // the middle of its upper edge
    signal pasteWanted()
    signal mediaWanted()
    signal documentWanted()

    function follow() { anchor = button.mapToItem(null, button.width / 2, 0) }
    function choose(wanted) {
        wanted()                            // first: closed, the popup is gone at once
        close()
    }

    style: Motion.pointerMenuStyle
    onOpened: {
        follow()
        come.start()
    }
    onWidthChanged: Qt.callLater(follow)    // the button moves with the window
    onHeightChanged: Qt.callLater(follow)
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    component Way: Pressable {
        property alias icon: picture.name
        property alias color: picture.color
        property string label

        width: 48
        height: 48
        radius: 24
        Accessible.role: Accessible.MenuItem
        Accessible.name: label

        RoundedBox {
            z: -1
            anchors.fill: parent
            radius: 24
            color: Theme.menuColor
            shadowColor: Qt.alpha("black", Theme.dark ? 0.4 : 0.18)
            shadowOffset: 3
            shadowBlur: 12
        }
        Icon {
            id: picture
            anchors.centerIn: parent
            size: 22
        }
        Tip { text: parent.label; isBeside: true }
    }
    Column {
        id: ways
        x: popup.anchor.x - 24
        y: popup.anchor.y - 180
        spacing: 12

        readonly property var all: [paste, media, document]

        Way {
            id: paste
            objectName: "attachPaste"
            icon: "content_paste"
            color: Theme.pasteColor
            label: Texts.pasteFromClipboard
            onClicked: popup.choose(popup.pasteWanted)
        }
        Way {
            id: media
            objectName: "attachMedia"
            icon: "photo_library"
            color: Theme.accentColor
            label: Texts.uncompressedMedia
            onClicked: popup.choose(popup.mediaWanted)
        }
        Way {
            id: document
            objectName: "attachDocument"
            icon: "insert_drive_file"
            color: Theme.documentColor
            label: Texts.oneFile
            onClicked: popup.choose(popup.documentWanted)
        }
    }
    ParallelAnimation {
        id: come
        NumberAnimation { targets: ways.all; property: "scale"; from: 0.3; to: 1; duration: Motion.ms(200); easing.type: Easing.OutBack }
        NumberAnimation { targets: ways.all; property: "opacity"; from: 0; to: 1; duration: Motion.ms(200); easing.type: Easing.OutQuad }
    }
}
