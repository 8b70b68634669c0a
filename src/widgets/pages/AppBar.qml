import QtQuick
import Kolta.Ui

// The head of a page: the way back, the title, and the page's buttons.
Item {
    id: bar

    property alias title: title.text
    property alias subtitle: subtitle.text
    property bool hasBackButton: true
    default property alias buttons: buttonRow.data
    signal backPressed()

    implicitHeight: 44
    onBackPressed: Navigator.pop()

    IconButton {
        id: backButton
        objectName: "backButton"
        anchors { left: parent.left; leftMargin: 4; verticalCenter: parent.verticalCenter }
        visible: bar.hasBackButton
        icon: "arrow_back"
        label: Texts.back
        onClicked: bar.backPressed()
    }
    Column {
        anchors {
            left: parent.left; leftMargin: bar.hasBackButton ? 52 : 16
            right: buttonRow.left; rightMargin: 8
            verticalCenter: parent.verticalCenter
        }

        RichText {                          // a name may stand in it
            id: title
            width: parent.width
            color: Theme.foregroundColor
            font { pixelSize: 17; weight: 600 }
            maximumLineCount: 1
            Accessible.role: Accessible.Heading
            Accessible.name: text
        }
        Label {
            id: subtitle
            width: parent.width
            visible: text !== ""
            color: Theme.textSecondaryColor
            font.pixelSize: 12
        }
    }
    Row {
        id: buttonRow
        anchors { right: parent.right; rightMargin: 4; verticalCenter: parent.verticalCenter }
    }
}
