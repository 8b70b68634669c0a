import QtQuick
import Kolta.Ui
import Kolta.Screens

// A chooser at the right edge of an open chat.
ChooserPanel {
    id: panel

    property alias title: title.text

    implicitWidth: chooser.width
    Keys.onEscapePressed: chooser.close()
    onFocusBeforeChanged: if (KeyboardFocus.isShown) forceActiveFocus()

    PointerShield {
        anchors.fill: parent
    }
    Rectangle {
        anchors.fill: parent
        color: Theme.cardColor
    }
    Label {
        id: title
        anchors { left: parent.left; leftMargin: 12; right: close.left; verticalCenter: close.verticalCenter }
        font { pixelSize: 14; weight: 600 }
    }
    IconButton {
        id: close
        objectName: "closePanelButton"
        anchors { right: parent.right; rightMargin: 6; top: parent.top; topMargin: 2 }
        width: 30
        height: 30
        icon: "close"
        iconSize: 18
        color: Theme.textSecondaryColor
        label: Texts.closePanel
        onClicked: panel.chooser.close()
    }
    Loader {
        anchors { left: parent.left; right: parent.right; top: close.bottom; topMargin: 2; bottom: parent.bottom }
        focus: true
        sourceComponent: panel.content
    }
    Divider {
        width: thickness
        height: parent.height
    }
}
