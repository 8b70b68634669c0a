import QtQuick
import Kolta.Ui
import Kolta.Screens

// Shows what decides whether pushes reach this installation.
Page {
    id: screen

    objectName: "pushDebugScreen"
    closesOnEscape: true

    PushReport {
        id: report
    }
    CustomTitleBar {
        id: titleBar
        width: parent.width
    }
    AppBar {
        id: bar
        anchors.top: titleBar.bottom
        width: parent.width
        title: Texts.pushDiagnostics

        IconButton {
            objectName: "copyReport"
            icon: "content_copy"
            label: Texts.pushCopyAll
            onClicked: {
                Clipboard.setText(report.text())
                AppToast.show(Texts.pushCopied)
            }
        }
        IconButton {
            objectName: "refreshReport"
            icon: "refresh"
            label: Texts.pushRefresh
            onClicked: report.collect()
        }
    }
    HoneycombLoader {
        anchors.centerIn: parent
        visible: report.isLoading
        size: 28
        strokeWidth: 3
    }
    Flickable {
        id: view
        anchors { left: parent.left; right: parent.right; top: bar.bottom; bottom: parent.bottom }
        visible: !report.isLoading
        contentHeight: column.height + 32
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        ScrollBar {
            target: view
        }
        Column {
            id: column
            x: (view.width - width) / 2
            y: 16
            width: Math.min(view.width - 32, 720)
            spacing: 12

            Button {
                objectName: "testCrash"
                visible: report.canCrash
                icon: "bug_report"
                text: Texts.pushTestCrash
                textColor: Theme.dangerColor
                onClicked: report.crash()
            }
            Repeater {
                model: report.rows
                Item {
                    width: column.width
                    height: Math.max(label.height, value.height)

                    Label {
                        id: label
                        width: parent.width * 5 / 11 - 12
                        text: modelData.label
                        color: Theme.textSecondaryColor
                        font.pixelSize: 13
                        wrapMode: Text.Wrap
                    }
                    Label {
                        id: value
                        x: parent.width * 5 / 11
                        width: parent.width * 6 / 11
                        text: modelData.value
                        font { pixelSize: 14; weight: 700 }
                        wrapMode: Text.Wrap
                    }
                }
            }
            Button {
                objectName: "resendToken"
                width: column.width
                text: Texts.pushResend
                color: Theme.accentColor
                textColor: Theme.onAccentColor
                onClicked: report.resend()
            }
        }
    }
}
