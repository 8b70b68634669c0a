import QtQuick
import Kolta.Ui
import Kolta.Screens

// Photos and videos to choose from. MediaPicker::show() opens it.
DraggableSheet {
    id: sheet

    property alias request: choice.request

    objectName: "mediaPicker"
    rests: [0.6, 0.95]
    onClosed: choice.leave()
    onIsOutOfSightChanged: {                // a call that covers it has a use for the camera
        choice.camera.isUnseen = isOutOfSight
        if (isOutOfSight)
            choice.camera.release()
        else if (isOpen && !shooting.active && choice.state === MediaPicker.Grid)
            choice.camera.start()
    }

    MediaPicker {
        id: choice
        onPicked: sheet.close()
    }
    PopupLoader {
        id: albums
        sourceComponent: AlbumSelector { picker: choice }
    }
    PopupLoader {
        id: shooting

        sourceComponent: CameraScreen {
            property var result: null

            onTaken: shot => result = shot
            onClosed: if (!result) choice.camera.start()
            onGone: if (result) choice.takeShot(result)
        }
    }
    AssetLoadingDialog {
        fetching: choice.fetching
    }
    head: Item {
        width: parent.width
        height: 60

        Pressable {
            anchors { left: parent.left; leftMargin: 12; right: place.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
            objectName: "albumTitle"
            height: 52
            radius: 12
            enabled: choice.albums.length > 1
            Accessible.role: Accessible.Button
            Accessible.name: title.text
            onClicked: albums.open()

            Label {
                id: title
                x: 4
                y: 4
                width: Math.min(implicitWidth, parent.width - 32)
                text: choice.title
                font { pixelSize: 20; weight: 700 }
            }
            Icon {
                anchors { left: title.right; leftMargin: 2; verticalCenter: title.verticalCenter }
                visible: parent.enabled
                name: "keyboard_arrow_down"
                size: 24
            }
            Label {
                objectName: "pickerSubtitle"
                x: 4
                anchors { top: title.bottom; topMargin: 2 }
                width: parent.width - 8
                text: choice.subtitle
                color: Theme.textSecondaryColor
                font.pixelSize: 13
            }
        }
        LocationButton {
            id: place
            anchors { right: closing.left; rightMargin: 10; verticalCenter: parent.verticalCenter }
            visible: choice.request.offersLocation
            onClicked: choice.requestLocation()
        }
        ProfileRoundIconButton {
            id: closing
            objectName: "closePicker"
            anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
            icon: "close"
            label: Texts.cancel
            onClicked: sheet.close()
        }
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: choice.state === MediaPicker.Loading
        size: 24
        strokeWidth: 3
        colors: [Theme.accentColor, Theme.accentColor]
    }
    Loader {
        anchors.centerIn: parent
        active: choice.state === MediaPicker.NoPermission
        sourceComponent: NoPhotoAccess { onWanted: choice.openSettings() }
    }
    AssetGrid {
        anchors { left: parent.left; right: parent.right; top: parent.top; bottom: sendBar.top }
        visible: choice.state === MediaPicker.Grid
        picker: choice
        onCameraPressed: {
            choice.camera.release()
            shooting.open()
        }
    }
    PickerSendBar {
        id: sendBar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        count: choice.selected.length
        onCaptionEdited: text => choice.caption = text
        onCaptionFocused: if (sheet.share < 0.9) sheet.growTo(0.95)
        onSent: choice.send()
    }
}
