import QtQuick
import Kolta.Ui
import Kolta.Screens

// What a phone dialog is about, and the number.
Column {
    id: head

    property alias icon: sign.name
    property alias title: title.text
    property string phone

    width: parent.width
    spacing: 8

    Icon {
        id: sign
        anchors.horizontalCenter: parent.horizontalCenter
        size: 44
        color: Theme.accentColor
    }
    Label {
        id: title
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        font { pixelSize: 18; weight: 600 }
    }
    Label {
        width: parent.width
        text: PhoneFlow.shown(head.phone)
        color: Theme.textSecondaryColor
        horizontalAlignment: Text.AlignHCenter
        font.pixelSize: 15
    }
}
