import QtQuick
import Kolta.Ui

// Any other time for which an emoji is worn.
Sheet {
    id: sheet

    signal chosen(int seconds)

    objectName: "periodSheet"

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 8

        NumberWheel {
            id: hours
            objectName: "hoursWheel"
            focus: true
            count: 24
            value: 3
            label: Texts.hoursShort
        }
        NumberWheel {
            id: minutes
            objectName: "minutesWheel"
            count: 60
            label: Texts.minutesShort
        }
    }
    TextButton {
        objectName: "setPeriodButton"
        anchors.horizontalCenter: parent.horizontalCenter
        text: Texts.setPeriod
        textColor: Theme.accentTextColor
        font.pixelSize: 16
        onClicked: {
            const seconds = 3600 * hours.value + 60 * minutes.value
            sheet.close()
            if (seconds > 59)
                sheet.chosen(seconds)
        }
    }
}
