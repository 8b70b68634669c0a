import QtQuick
import Kolta.Ui
import Kolta.Screens

// The ticks of an own message. One that could not be sent is sent again by a click.
Item {
    id: sign

    property deliveryStatus status
    property real size: 15
    property color plainColor: Theme.textSecondaryColor
    property bool canBePressed: true
    readonly property color color: status.isFailed ? Theme.dangerColor : status.isRead ? Theme.accentColor : plainColor
    readonly property string key: status.icon + status.isRead
    property string shownKey
    signal retried()

    implicitWidth: size
    implicitHeight: size
    onKeyChanged: {
        if (shownKey !== "") {
            before.active = true
            before.item?.replace(now.name, now.color)
        }
        now.name = status.icon
        shownKey = key
    }

    Loader {                                // most signs never change while they can be seen
        id: before
        active: false
        sourceComponent: Icon {
            id: last

            function replace(name, color) {
                last.name = name
                last.color = color
                change.restart()
            }

            size: sign.size
            visible: opacity > 0
            opacity: 0

            ParallelAnimation {
                id: change
                NumberAnimation { target: now; property: "opacity"; from: 0; to: 1; duration: Motion.ms(300); easing.type: Easing.OutCubic }
                NumberAnimation { target: last; property: "opacity"; from: 1; to: 0; duration: Motion.ms(300); easing.type: Easing.OutCubic }
            }
        }
    }
    Icon {
        id: now
        objectName: "deliverySign"
        size: sign.size
        color: sign.color
    }
    Loader {
        anchors.centerIn: parent
        active: sign.canBePressed && sign.status.canRetry
        sourceComponent: Pressable {
            objectName: "retryButton"
            width: 30
            height: 30
            radius: 15
            Accessible.role: Accessible.Button
            Accessible.name: Texts.sendAgain
            onClicked: sign.retried()
        }
    }
}
