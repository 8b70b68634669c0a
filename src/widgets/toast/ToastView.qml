import QtQuick
import Kolta.Ui

RoundedBox {
    id: toast

    required property int key
    required property var entry
    required property bool isLeaving

    property real shown: 0
    readonly property bool hasAction: entry.action !== ""

    function go() { AppToast.toasts.gone(key) }             // not while the list tells its row that it leaves

    anchors.horizontalCenter: parent.horizontalCenter
    y: parent.height - height - 60 - entry.bottomInset + (1 - shown) * 16
    width: Math.min(content.implicitWidth + content.x + (hasAction ? 8 : 20), parent.width - 24)
    height: Math.max(52, content.implicitHeight + 20)
    opacity: Math.max(0, Math.min(shown, 1))
    enabled: !isLeaving                     // clicks go through it as it fades
    radius: 26
    color: Theme.toastColor
    shadowColor: Qt.alpha("black", 0.35)
    shadowOffset: 6
    shadowBlur: 18

    Component.onCompleted: motion.start()
    onIsLeavingChanged: motion.restart()

    NumberAnimation {
        id: motion
        target: toast
        property: "shown"
        to: toast.isLeaving ? 0 : 1
        duration: toast.isLeaving ? Motion.toastStyle.reverseDuration : Motion.toastStyle.duration
        easing: toast.isLeaving ? Motion.toastStyle.reverseCurve : Motion.toastStyle.curve
        onFinished: if (toast.isLeaving) Qt.callLater(toast.go)
    }
    ClickHandler {
        onTapped: AppToast.dismiss()
    }
    FlingHandler {
        xAxis.enabled: false
        onActiveChanged: if (!active && speed.y > 150) AppToast.dismiss()
    }
    Row {
        id: content
        x: 20
        anchors.verticalCenter: parent.verticalCenter

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: toast.entry.isError
            name: "error_outline"
            size: 20
            color: Theme.missedColor
        }
        Item {
            visible: toast.entry.isError
            width: 10
            height: 1
        }
        Label {
            readonly property real beside: (toast.entry.isError ? 30 : 0) + (toast.hasAction ? 12 + pill.width + 8 : 20)

            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, toast.parent.width - 24 - 20 - beside)
            objectName: "toastText"
            text: toast.entry.message
            color: "white"
            font.pixelSize: 16
            wrapMode: Text.Wrap
            maximumLineCount: 3
        }
        Item {
            visible: toast.hasAction
            width: 12
            height: 1
        }
        Pressable {
            id: pill
            objectName: "toastAction"
            anchors.verticalCenter: parent.verticalCenter
            visible: toast.hasAction
            width: label.implicitWidth + 28
            height: 36
            radius: height / 2
            scale: isPressed ? 0.94 : 1
            Accessible.role: Accessible.Button
            Accessible.name: label.text
            onClicked: AppToast.act()
            Behavior on scale { NumberAnimation { duration: Motion.ms(90) } }

            Rectangle {
                anchors.fill: parent
                radius: pill.radius
                color: Qt.alpha("white", 0.1)
            }
            Label {
                id: label
                anchors.centerIn: parent
                text: toast.entry.action
                color: Theme.accentColor
                font { pixelSize: 16; weight: 600 }
            }
        }
    }
}
