import QtQuick
import Kolta.Ui

Window {
    width: 420
    height: 200
    minimumWidth: width
    maximumWidth: width
    minimumHeight: height
    maximumHeight: height
    visible: true
    title: "KOLTA"
    color: Theme.scaffoldBackgroundColor

    Column {
        anchors.centerIn: parent
        spacing: 24

        HoneycombLoader {
            anchors.horizontalCenter: parent.horizontalCenter
            size: 24
            strokeWidth: 3
        }
        Label {
            objectName: "lastRunSaves"
            width: 420 - 2 * 24
            text: Texts.lastRunSaves
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
