import QtQuick
import Kolta.Ui
import Kolta.Screens

// What the service's own account asks, as buttons.
ContentItem {
    id: actions

    property var content                    // officialActions
    property real sideBySide: 0

    function measure() {
        let sum = -flow.spacing
        for (let i = 0; i < buttons.count; ++i)
            sum += (buttons.itemAt(i)?.wanted ?? 0) + flow.spacing
        sideBySide = sum
    }

    implicitWidth: Math.min(sideBySide, maximumWidth)
    implicitHeight: flow.height + 12

    OfficialAnswer {
        id: answer
    }
    Flow {
        id: flow
        y: 10
        width: actions.width
        spacing: 8

        Repeater {
            id: buttons
            model: actions.content
            onItemAdded: actions.measure()
            onItemRemoved: actions.measure()

            Pressable {
                id: button

                readonly property bool hasIcon: modelData.isPositive || modelData.isNegative
                readonly property color textColor: modelData.isPositive ? Theme.onAccentColor
                                                   : modelData.isNegative ? Theme.refusalColor : Theme.foregroundColor
                readonly property real wanted: label.implicitWidth + (hasIcon ? 24 : 0) + 32

                objectName: "officialAction" + index
                width: Math.min(wanted, actions.maximumWidth)
                height: label.implicitHeight + 20
                radius: 12
                enabled: !answer.isSending
                opacity: answer.isSending ? 0.5 : 1
                Accessible.role: Accessible.Button
                Accessible.name: modelData.label
                onClicked: answer.give(modelData.url, actions.row.message)

                Rectangle {
                    z: -1
                    anchors.fill: parent
                    radius: button.radius
                    color: modelData.isPositive ? Theme.accentColor : "transparent"
                    border {
                        width: 1
                        color: modelData.isPositive ? Theme.accentColor : modelData.isNegative ? Qt.alpha(Theme.refusalColor, 0.7)
                                                                                               : Qt.alpha(Theme.textSecondaryColor, 0.5)
                    }
                    Behavior on color { ColorAnimation { duration: Motion.ms(200) } }
                }
                Icon {
                    x: 16
                    anchors.verticalCenter: parent.verticalCenter
                    visible: button.hasIcon
                    name: modelData.isPositive ? "check" : "close"
                    size: 18
                    color: button.textColor
                }
                Label {
                    id: label
                    x: button.hasIcon ? 40 : 16
                    anchors.verticalCenter: parent.verticalCenter
                    width: button.width - x - 16
                    text: modelData.label
                    color: button.textColor
                    font { pixelSize: 15; weight: 600 }
                }
            }
        }
    }
}
