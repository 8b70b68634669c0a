import QtQuick
import Kolta.Ui
import Kolta.Screens

// A recipient among those used lately.
Pressable {
    id: recipient

    property string name
    property alias avatarUrl: picture.url
    property bool isSelf: false
    property bool isGroup: false
    property bool isChosen: false

    width: 72
    height: 96
    radius: 14
    activeFocusOnTab: false                 // it is in the list, too
    Accessible.role: Accessible.CheckBox
    Accessible.name: name
    Accessible.checked: isChosen

    Column {
        anchors.centerIn: parent
        spacing: 5

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 62
            height: 62
            radius: 31
            color: "transparent"
            border { width: 2.5; color: Qt.alpha(Theme.accentColor, recipient.isChosen ? 1 : 0) }
            Behavior on border.color { ColorAnimation { duration: Motion.ms(150) } }

            AvatarCircle {
                id: picture
                anchors.centerIn: parent
                size: 52
                radius: 26
                letterSize: 0.4 * 52
                iconSize: 26
                name: recipient.name
                icon: recipient.isGroup && url === "" ? "group" : ""

                NotesSign {
                    visible: recipient.isSelf
                    size: 52
                }
            }
            ChosenSign {
                anchors { right: parent.right; bottom: parent.bottom }
                width: 20
                height: 20
                visible: recipient.isChosen
                isChosen: true
                iconSize: 12
                border { width: 2; color: Theme.sheetBackgroundColor }
            }
        }
        RichText {
            id: title
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(implicitWidth, 68)
            text: recipient.name
            color: recipient.isChosen ? Theme.accentTextColor : Theme.foregroundColor
            font { pixelSize: 11; weight: recipient.isChosen ? 600 : 400 }
            maximumLineCount: 1
        }
    }
}
