import QtQuick
import Kolta.Ui

// Stands in the rack's place until everybody has said yes.
Column {
    id: banner

    required property var scene
    signal cancelWanted()

    padding: 16
    topPadding: 8
    spacing: 4

    EruditLine {
        objectName: "eruditGathering"
        width: banner.width - 32
        text: banner.scene.gatheringLine
        size: 15
    }
    Label {
        objectName: "eruditAwaited"
        width: banner.width - 32
        text: banner.scene.awaitedLine
        color: Qt.alpha(Theme.foregroundColor, 0.55)
        font.pixelSize: 13
        wrapMode: Text.Wrap
        maximumLineCount: 2
        horizontalAlignment: Text.AlignHCenter
    }
    TextButton {
        objectName: "eruditCancelButton"
        anchors.horizontalCenter: parent.horizontalCenter
        visible: banner.scene.canCancel
        text: Texts.gameCancel
        textColor: EruditColors.badText
        onClicked: banner.cancelWanted()
    }
}
