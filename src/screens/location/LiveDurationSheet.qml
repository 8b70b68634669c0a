import QtQuick
import Kolta.Ui

// Asks for how long a share is to go on.
Popup {
    id: sheet

    signal chosen(int seconds)              // 0 = until it is stopped

    style: Motion.sheetStyle
    dimColor: Qt.alpha("black", Theme.dark ? 0.54 : 0.38)
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    component Choice: Pressable {
        property alias text: label.text
        property alias weight: label.font.weight

        width: parent.width
        height: 52
        radius: 14
        hasFocusRing: false
        Accessible.role: Accessible.Button
        Accessible.name: text

        Label {
            id: label
            anchors.centerIn: parent
            font.pixelSize: 17
        }
    }
    Column {
        id: panels
        anchors.horizontalCenter: parent.horizontalCenter
        y: sheet.height - (height + 12) * sheet.shown + pull.distance
        width: Math.min(560, sheet.width - 24)
        spacing: 8

        SheetPull {
            id: pull
            sheet: sheet
            panel: panels
        }
        Rectangle {
            width: parent.width
            height: durations.height
            radius: 14
            color: Theme.surfaceColor

            PointerShield { anchors.fill: parent }
            Column {
                id: durations
                width: parent.width

                Label {
                    width: parent.width
                    height: 44
                    text: Texts.placeExtend
                    color: Theme.textSecondaryColor
                    font.pixelSize: 14
                    horizontalAlignment: Text.AlignHCenter
                    verticalAlignment: Text.AlignVCenter
                }
                Divider { width: parent.width }
                Repeater {
                    model: [[900, Texts.placeFor15Minutes], [3600, Texts.placeFor1Hour], [28800, Texts.placeFor8Hours],
                            [0, Texts.placeUntilStopped]]

                    Choice {
                        required property var modelData

                        objectName: "duration" + modelData[0]
                        width: durations.width
                        text: modelData[1]
                        onClicked: {
                            sheet.close()
                            sheet.chosen(modelData[0])
                        }
                    }
                }
            }
        }
        Rectangle {
            width: parent.width
            height: 52
            radius: 14
            color: Theme.surfaceColor

            Choice {
                objectName: "cancelButton"
                text: Texts.placeCancel
                weight: 600
                onClicked: sheet.close()
            }
        }
    }
}
