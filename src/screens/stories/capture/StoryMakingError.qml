import QtQuick
import Kolta.Ui

// Why it can't go on, over everything else. What it is given stands above the way out.
FocusScope {
    id: overlay

    property alias text: words.text
    default property alias ways: ways.data
    signal closeWanted()

    objectName: "storyMakingError"
    visible: text !== ""

    Rectangle {
        anchors.fill: parent
        color: Qt.alpha("black", 0.87)
    }
    PointerShield {
        anchors.fill: parent
    }
    Column {
        anchors.centerIn: parent
        width: Math.min(420, parent.width - 48)
        spacing: 12

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "error_outline"
            size: 48
            color: Qt.alpha("white", 0.7)
        }
        Label {
            id: words
            objectName: "storyMakingErrorText"
            width: parent.width
            bottomPadding: 8
            color: "white"
            font.pixelSize: 15
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
        Column {
            id: ways
            anchors.horizontalCenter: parent.horizontalCenter
        }
        TextButton {
            objectName: "closeStoryError"
            anchors.horizontalCenter: parent.horizontalCenter
            text: Texts.closeStoryMaking
            textColor: "white"
            isOnDark: true
            onClicked: overlay.closeWanted()
        }
    }
}
