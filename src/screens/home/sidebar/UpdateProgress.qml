import QtQuick
import Kolta.Ui
import Kolta.Screens

// How far the new version has come.
Dialog {
    id: dialog

    required property ProgramUpdate update

    maximumWidth: 220
    radius: 14
    closesOnPressOutside: false
    closesOnEscape: false
    onClosed: update.cancel()               // nobody wants the program to end out of the blue

    HoneycombLoader {
        anchors.horizontalCenter: parent.horizontalCenter
        size: 48
        colors: [Theme.accentColor, Theme.accentColor]
        progress: dialog.update.progress > 0 ? dialog.update.progress : null
    }
    Label {
        width: parent.width
        text: dialog.update.progress > 0 ? Math.floor(100 * dialog.update.progress) + "%" : "..."
        horizontalAlignment: Text.AlignHCenter
    }
    actions: TextButton {
        objectName: "cancelUpdate"
        text: Texts.cancelUpdate
        onClicked: dialog.close()
    }
}
