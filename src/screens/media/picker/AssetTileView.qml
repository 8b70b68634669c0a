import QtQuick
import Kolta.Ui
import Kolta.Screens

// A photo or video of the user's. Its corner selects it.
Pressable {
    id: view

    required property MediaPicker picker
    required property assetTile tile
    readonly property int order: picker.selected.indexOf(tile.id) + 1       // 0: it isn't selected
    signal reached()                        // by the keyboard, itself or its corner

    objectName: "asset" + tile.id.split("/").pop()
    radius: 10
    Accessible.role: Accessible.Button
    Accessible.name: tile.id.split("/").pop()
    onActiveFocusChanged: if (activeFocus) reached()
    onClicked: picker.press(tile)

    Rectangle {
        anchors.fill: parent
        radius: 10
        color: Theme.cardColor
    }
    AssetThumbnail {
        id: thumbnail
        tile: view.tile
    }
    RoundedImage {
        anchors.fill: parent
        radius: 10
        url: thumbnail.path
        kind: "file"
        sourceSize: Qt.size(200, 200)
    }
    Rectangle {
        anchors { left: parent.left; bottom: parent.bottom; margins: 6 }
        width: duration.width + 10
        height: duration.height + 4
        visible: duration.text !== ""
        radius: 6
        color: Qt.alpha("black", 0.55)

        Text {
            id: duration
            objectName: "assetDuration"
            anchors.centerIn: parent
            text: thumbnail.duration
            color: "white"
            font { pixelSize: 11; weight: 600 }
        }
    }
    Rectangle {
        anchors.fill: parent
        visible: view.order > 0
        radius: 10
        color: Qt.alpha("black", 0.28)
        border { width: 2.5; color: Theme.accentColor }
    }
    Pressable {
        objectName: view.objectName + "Corner"
        anchors { right: parent.right; top: parent.top }
        width: 44
        height: 44
        radius: 10
        hasVeil: false
        Accessible.role: Accessible.CheckBox
        Accessible.name: view.Accessible.name
        Accessible.checked: view.order > 0
        onActiveFocusChanged: if (activeFocus) view.reached()
        onClicked: view.picker.toggle(view.tile)

        Rectangle {
            anchors { right: parent.right; top: parent.top; margins: 6 }
            width: 24
            height: 24
            radius: 12
            color: view.order > 0 ? Theme.accentColor : Qt.alpha("black", 0.3)
            border { width: view.order > 0 ? 0 : 1.5; color: Qt.alpha("white", 0.8) }

            Text {
                anchors.centerIn: parent
                visible: view.order > 0
                text: view.order
                color: Theme.onAccentColor
                font { pixelSize: 12; weight: 700 }
            }
        }
    }
}
