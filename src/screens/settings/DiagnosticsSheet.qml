import QtQuick
import Kolta.Ui
import Kolta.Screens

// The developer's tools.
Sheet {
    id: sheet

    component Tool: SettingRow {
        width: parent.width
        radius: 10
    }

    objectName: "diagnosticsSheet"
    radius: 16
    padding: 8
    Keys.onUpPressed: KeyboardFocus.step(false)
    Keys.onDownPressed: KeyboardFocus.step(true)

    Tool {
        objectName: "pushReportTool"
        icon: "notifications_none"
        title: Texts.pushDiagnostics
        onClicked: {
            sheet.close()
            Navigator.push("PushDebugScreen")
        }
    }
    Tool {
        objectName: "logButtonTool"
        icon: "bug_report"
        title: Texts.logButtonTool
        onClicked: {
            sheet.close()
            AppToast.show(DiagnosticTools.toggleLogButton() ? Texts.logButtonIsOn : Texts.logButtonIsOff)
        }
    }
    Tool {
        objectName: "frameMonitorTool"
        icon: "speed"
        title: Texts.frameMonitorTool
        subtitle: Texts.frameMonitorHint
        onClicked: {
            sheet.close()
            AppToast.show(DiagnosticTools.toggleFrameMonitor() ? Texts.frameMonitorIsOn : Texts.frameMonitorIsOff)
        }
    }
    Tool {
        readonly property bool isSlow: Motion.slowness > 1

        objectName: "slowMotionTool"
        icon: "slow_motion_video"
        title: Texts.slowMotionTool
        subtitle: isSlow ? Texts.slowMotionRuns : Texts.slowMotionHint
        onClicked: {
            sheet.close()
            Motion.slowness = isSlow ? 1 : 8
            AppToast.show(isSlow ? Texts.slowMotionIsOn : Texts.slowMotionIsOff)
        }
    }
}
