import QtQuick
import Kolta.Ui
import Kolta.Screens

// How far the files are that have to come from elsewhere first.
Dialog {
    id: dialog

    required property AssetFetch fetching
    readonly property bool isWanted: fetching.isShown

    objectName: "assetLoading"
    radius: 20
    maximumWidth: 320
    padding: 20
    closesOnPressOutside: false
    onIsWantedChanged: {
        if (isWanted)
            open()
        else
            close()
    }
    onClosed: if (isWanted) fetching.cancel()

    Row {
        width: parent.width
        spacing: 12

        Rectangle {
            width: 40
            height: 40
            radius: 20
            color: Qt.alpha(Theme.accentColor, 0.14)

            Icon {
                anchors.centerIn: parent
                name: dialog.fetching.icon
                size: 20
                color: Theme.accentColor
            }
        }
        Label {
            objectName: "assetLoadingTitle"
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - 52
            text: dialog.fetching.title
            font { pixelSize: 16; weight: 600 }
        }
    }
    Rectangle {
        id: track
        width: parent.width
        height: 5
        radius: 4
        color: Qt.alpha(Theme.textSecondaryColor, 0.18)

        Rectangle {
            readonly property bool isKnown: dialog.fetching.progress > 0
            property real phase: 0

            x: isKnown ? 0 : phase * 0.7 * track.width
            width: track.width * (isKnown ? dialog.fetching.progress : 0.3)
            height: 5
            radius: 4
            color: Theme.accentColor

            SequentialAnimation on phase {
                running: dialog.isOpen && dialog.fetching.progress <= 0
                loops: Animation.Infinite
                NumberAnimation { from: 0; to: 1; duration: 900; easing.type: Easing.InOutQuad }
                NumberAnimation { from: 1; to: 0; duration: 900; easing.type: Easing.InOutQuad }
            }
        }
    }
    actions: TextButton {
        objectName: "cancelAssetLoading"
        text: Texts.leaveAsItIs
        onClicked: dialog.close()
    }
}
