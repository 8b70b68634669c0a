import QtQuick
import Kolta.Ui
import Kolta.Screens

// What can be done with the pictures and films that are selected.
RoundedBox {
    id: bar

    required property SharedMedia media

    component Deed: Pressable {
        property alias icon: sign.name
        property alias label: words.text

        width: parent.width / 3
        height: parent.height
        radius: 12
        hasVeil: !bar.media.isBusy
        Accessible.role: Accessible.Button
        Accessible.name: label

        Icon {
            id: sign
            anchors.horizontalCenter: parent.horizontalCenter
            y: 6
            size: 22
            color: bar.media.isBusy ? Theme.textSecondaryColor : Theme.accentColor
        }
        Label {
            id: words
            y: 31
            width: parent.width
            font.pixelSize: 12
            horizontalAlignment: Text.AlignHCenter
        }
    }

    objectName: "sharedSelectionBar"
    implicitHeight: 64
    radius: 20
    color: Theme.surfaceColor
    borderColor: Theme.selectedColor
    borderWidth: 1
    shadowColor: Qt.alpha("black", Theme.dark ? 0.5 : 0.18)
    shadowOffset: 4
    shadowBlur: 16

    PointerShield {
        anchors.fill: parent
    }
    ProfileRoundIconButton {
        objectName: "dropSelection"
        x: 10
        y: 10
        icon: "close"
        label: Texts.dropMediaSelection
        onClicked: bar.media.clearSelection()
    }
    Label {
        id: count
        objectName: "selectedCount"
        x: 58
        anchors.verticalCenter: parent.verticalCenter
        width: Math.max(32, implicitWidth)
        text: bar.media.selectedCount
        font { pixelSize: 16; weight: 700 }
        horizontalAlignment: Text.AlignHCenter
    }
    Row {
        anchors { left: count.right; right: parent.right; rightMargin: 32; verticalCenter: parent.verticalCenter }
        height: 52

        Deed {
            objectName: "saveSelected"
            icon: "download"
            label: Texts.saveMedia
            onClicked: bar.media.save()
        }
        Deed {
            objectName: "forwardSelected"
            icon: "reply"
            label: Texts.forwardMedia
            onClicked: bar.media.forward()
        }
        Deed {
            objectName: "shareSelected"
            icon: "share"
            label: Texts.shareSelectedMedia
            onClicked: bar.media.share()
        }
    }
    HoneycombLoader {
        anchors { right: parent.right; rightMargin: 10; verticalCenter: parent.verticalCenter }
        visible: bar.media.isBusy
        size: 20
        strokeWidth: 2
    }
}
