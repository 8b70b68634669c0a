import QtQuick
import Kolta.Ui

// Comes from the upper edge, writes its text, and goes.
RoundedBox {
    id: toast

    required property int key
    required property var entry
    property real shown: 0                  // 0 to 1
    property int letters: 0

    anchors.horizontalCenter: parent.horizontalCenter
    y: 110 - (1 - shown) * 1.5 * height
    width: Math.min(content.implicitWidth + 40, parent.width - 80)
    height: Math.max(48, label.implicitHeight + 28)
    opacity: Math.max(0, Math.min(fade.value, 1))
    radius: 20
    color: entry.isError ? Qt.alpha(Theme.failureColor, 0.9) : Qt.alpha(Theme.cardColor, 0.95)
    shadowColor: Qt.alpha("black", 0.25)
    shadowOffset: 6
    shadowBlur: 20

    QtObject {
        id: fade
        property real value: 0
    }
    SequentialAnimation {
        running: true
        paused: running && toast.entry.isError && !Attendance.isSeen
        onFinished: AppToast.revealed.gone(toast.key)

        ParallelAnimation {
            NumberAnimation { target: toast; property: "shown"; to: 1; duration: Motion.ms(400); easing.type: Easing.OutCubic }
            NumberAnimation { target: fade; property: "value"; to: 1; duration: Motion.ms(400); easing.type: Easing.OutQuad }
        }
        NumberAnimation {
            target: toast
            property: "letters"
            to: toast.entry.message.length
            duration: 30 * toast.entry.message.length
        }
        PauseAnimation { duration: 30 + 1400 }
        ParallelAnimation {
            NumberAnimation { target: toast; property: "shown"; to: 0; duration: Motion.ms(350); easing.type: Easing.InCubic }
            NumberAnimation { target: fade; property: "value"; to: 0; duration: Motion.ms(350); easing.type: Easing.InQuad }
        }
    }
    Row {
        id: content
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        spacing: 10

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            name: toast.entry.isError ? "error_outline" : "check_circle"
            size: 20
            color: toast.entry.isError ? "white" : Theme.accentColor
        }
        Item {                              // as wide as all of the text from the start
            anchors.verticalCenter: parent.verticalCenter
            implicitWidth: label.implicitWidth
            width: Math.min(implicitWidth, toast.parent.width - 80 - 40 - 30)
            height: label.implicitHeight

            Item {
                width: toast.letters < toast.entry.message.length ? written.advanceWidth : parent.width
                height: parent.height
                clip: true

                Label {
                    id: label
                    objectName: "revealedText"
                    width: parent.parent.width
                    text: toast.entry.message
                    color: toast.entry.isError || Theme.dark ? "white" : Theme.foregroundColor
                    font { pixelSize: 14; weight: 500; letterSpacing: 0.2 }
                    wrapMode: Text.Wrap
                    maximumLineCount: 3
                }
            }
            TextMetrics {
                id: written
                font: label.font
                text: toast.entry.message.slice(0, toast.letters)
            }
        }
    }
}
