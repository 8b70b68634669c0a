import QtQuick
import Kolta.Ui

// Asks for a day. A click on the month's name leads to another year.
Dialog {
    id: picker

    property alias date: choice.date
    property alias earliest: choice.earliest
    property alias latest: choice.latest
    property bool showsYears: false
    signal picked(string date)

    function accept() {
        picked(choice.date)
        close()
    }

    maximumWidth: 328
    onAccepted: accept()
    Keys.onPressed: event => {
        const row = showsYears ? 3 : 7
        const steps = { [Qt.Key_Left]: -1, [Qt.Key_Right]: 1, [Qt.Key_Up]: -row, [Qt.Key_Down]: row }
        const months = { [Qt.Key_PageUp]: -1, [Qt.Key_PageDown]: 1 }
        event.accepted = event.key in steps || event.key in months
        if (event.key in steps && showsYears)
            choice.moveMonths(12 * steps[event.key])
        else if (event.key in steps)
            choice.moveDays(steps[event.key])
        else if (event.key in months)
            choice.moveMonths(months[event.key])
    }

    DateChoice {
        id: choice
    }
    Item {
        width: parent.width
        height: 40

        Pressable {
            objectName: "yearsButton"
            width: monthName.width + 40
            height: parent.height
            radius: 10
            Accessible.role: Accessible.Button
            Accessible.name: choice.month
            onClicked: picker.showsYears = !picker.showsYears

            Label {
                id: monthName
                x: 8
                anchors.verticalCenter: parent.verticalCenter
                text: choice.month
                font { pixelSize: 16; weight: 600 }
            }
            Icon {
                anchors { right: parent.right; rightMargin: 4; verticalCenter: parent.verticalCenter }
                name: picker.showsYears ? "arrow_drop_up" : "arrow_drop_down"
                color: Theme.textSecondaryColor
            }
        }
        Row {
            anchors.right: parent.right
            visible: !picker.showsYears
            IconButton {
                objectName: "earlierMonth"
                icon: "chevron_left"
                label: Texts.earlierMonth
                enabled: choice.hasEarlierMonth
                onClicked: choice.showMonths(-1)
            }
            IconButton {
                objectName: "laterMonth"
                icon: "chevron_right"
                label: Texts.laterMonth
                enabled: choice.hasLaterMonth
                onClicked: choice.showMonths(1)
            }
        }
    }
    Item {
        width: parent.width
        height: weeks.implicitHeight

        Grid {
            id: weeks

            readonly property real cellWidth: width / 7

            width: parent.width
            columns: 7
            visible: !picker.showsYears

            Repeater {
                model: choice.weekdays
                Label {
                    required property string modelData
                    width: weeks.cellWidth
                    height: 28
                    horizontalAlignment: Text.AlignHCenter
                    verticalAlignment: Text.AlignVCenter
                    text: modelData
                    color: Theme.textSecondaryColor
                    font.pixelSize: 12
                }
            }
            Repeater {
                model: choice.days
                Pressable {
                    id: cell

                    required property var modelData

                    objectName: modelData.day > 0 ? "day" + modelData.day : ""
                    width: weeks.cellWidth
                    height: 36
                    radius: 18
                    hasVeil: !modelData.isChosen
                    enabled: modelData.canBeChosen
                    activeFocusOnTab: false         // the arrow keys move the choice
                    Accessible.role: Accessible.Button
                    Accessible.name: day.text
                    onClicked: choice.chooseDay(modelData.day)

                    Rectangle {
                        anchors.centerIn: parent
                        width: 36
                        height: 36
                        radius: 18
                        color: Theme.accentColor
                        visible: cell.modelData.isChosen
                    }
                    Label {
                        id: day
                        anchors.centerIn: parent
                        text: cell.modelData.day > 0 ? cell.modelData.day : ""
                        color: cell.modelData.isChosen ? Theme.onAccentColor : Theme.foregroundColor
                        opacity: cell.enabled ? 1 : 0.3
                        font { pixelSize: 14; weight: cell.modelData.isChosen ? 600 : 400 }
                    }
                }
            }
        }
        GridView {
            id: years

            readonly property int shown: choice.year - choice.firstYear

            anchors { fill: parent; rightMargin: -12 }          // for the scroll bar
            visible: picker.showsYears
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            cellWidth: parent.width / 3
            cellHeight: 44
            model: choice.yearCount
            onVisibleChanged: if (visible) positionViewAtIndex(shown, GridView.Center)
            onShownChanged: if (visible) positionViewAtIndex(shown, GridView.Contain)
            delegate: Item {
                id: place

                required property int index
                readonly property int year: choice.firstYear + index
                readonly property bool isShown: year === choice.year

                width: years.cellWidth
                height: years.cellHeight

                Pressable {
                    objectName: "year" + place.year
                    anchors { fill: parent; margins: 4 }
                    radius: height / 2
                    activeFocusOnTab: false
                    Accessible.role: Accessible.Button
                    Accessible.name: place.year
                    onClicked: {
                        choice.showYear(place.year)
                        picker.showsYears = false
                    }
                    Rectangle {
                        anchors.fill: parent
                        radius: parent.radius
                        color: Theme.accentColor
                        visible: place.isShown
                    }
                    Label {
                        anchors.centerIn: parent
                        text: place.year
                        color: place.isShown ? Theme.onAccentColor : Theme.foregroundColor
                        font { pixelSize: 14; weight: place.isShown ? 600 : 400 }
                    }
                }
            }
            ScrollBar {
                target: years
            }
        }
    }
    actions: [
        TextButton {
            objectName: "cancelButton"
            text: Texts.cancel
            onClicked: picker.close()
        },
        TextButton {
            objectName: "confirmButton"
            text: Texts.choose
            textColor: Theme.accentTextColor
            onClicked: picker.accept()
        }
    ]
}
